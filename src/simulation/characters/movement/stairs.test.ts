// Walking on triangle meshes.
import { describe, expect, test } from 'vitest';
import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { StaticMeshIndex } from '../../map/staticMesh/staticMeshIndex.ts';
import { box, quad } from '../../map/staticMesh/testing/shapes.ts';
import { kitMap } from '../../testing/kitMap.ts';

/**
 * Vertices are divided by this and the mesh is sized by it, so a corner at 20 m is stored as 0.2
 * and ends up at 20 m again.
 */
const SCALE = 100;

/** A triangle mesh map with the terrain 5 m below it. */
function meshWorld(...parts: number[][]): WalkingWorld {
  const staticMeshes = new StaticMeshIndex();
  staticMeshes.add({
    id: 'stairs',
    type: 'mesh',
    yaw: 0,
    color: 0,
    position: [0, 0, 0],
    size: [SCALE, SCALE, SCALE],
    geometry: { positions: parts.flat().map((at) => at / SCALE) },
  });
  // With the terrain this low, a body that slips through the mesh drops well below the heights
  // that the tests expect, instead of being held up unnoticed.
  return new WalkingWorld(kitMap(() => {}, { staticMeshes, heightAt: () => -5 }));
}

const floor = quad([-20, 0, 20], [20, 0, 20], [20, 0, -20], [-20, 0, -20]);
/** Ten steps of 0.25 m up to 2.5 m, towards −Z from z = −2. */
const stairs = Array.from({ length: 10 }, (_, n) =>
  box(0, (n + 1) * 0.125, -2 - n * 0.35 - 2.5, 4, (n + 1) * 0.25, 5),
);

test('walks up stairs and down again with both feet on them', () => {
  const world = meshWorld(floor, ...stairs);
  const character = world.character(0, 0, 0);
  const heights: number[] = [];
  // 110 frames are about 1.8 s. At the 3.5 m/s that other tests here expect, this leads some 6.4 m
  // forward, onto the top step, which begins at z = −5.15.
  for (let n = 0; n < 110; n++) heights.push(world.act(character, 1 / 60, { moveY: 1 }).pos.y);
  expect(character.pos.y).toBeCloseTo(2.5);
  // The first frame has no predecessor and counts as a rise of 0. The limit lets one frame climb
  // two steps (0.5 m) but not three (0.75 m).
  expect(Math.max(...heights.map((y, n) => y - (heights[n - 1] ?? y)))).toBeLessThan(0.51);
  expect(world.act(character, 2, { moveY: -1 }).pos.y).toBeCloseTo(0);
  expect(character.state).toBe('ground');
});

test('does not climb under a ceiling that leaves no room', () => {
  // The underside of the ceiling is at 2.2 m and begins at z = −2.5. That leaves 1.7 m above the
  // second step (0.5 m) but 1.45 m above the third (0.75 m), so a height below 0.6 m means that
  // the body got no further than the second.
  const world = meshWorld(floor, ...stairs, box(0, 2.3, -4, 4, 0.2, 3));
  const character = world.act(world.character(0, 0, 0), 3, { moveY: 1 });
  expect(character.pos.y).toBeLessThan(0.6);
  expect(character.pos.y).toBeGreaterThanOrEqual(0);
});

test('stands on a slope, and not above it', () => {
  const slope = 1 / 3;
  const world = meshWorld(quad([-5, 0, 0], [5, 0, 0], [5, 20 * slope, -20], [-5, 20 * slope, -20]));
  const character = world.character(0, -1, slope);
  // Uphill, standing still and downhill in turn, as a body could sink in on the way up and hover
  // on the way down.
  for (const moveY of [1, 0, -1]) {
    const { pos } = world.act(character, 0.5, { moveY });
    // The surface is at y = −z × slope, so this sum is the gap between feet and slope: at z = −3
    // the surface is at 1 m.
    expect(Math.abs(pos.y + pos.z * slope)).toBeLessThan(0.03);
  }
});

test('walks off the end of a ramp without a jolt', () => {
  const top = quad([-5, 2, -2], [5, 2, -2], [5, 2, -9], [-5, 2, -9]);
  const world = meshWorld(floor, quad([-5, 0, 0], [5, 0, 0], [5, 2, -2], [-5, 2, -2]), top);
  const character = world.character(0, 1, 0);
  let steepest = 0;
  for (let n = 0; n < 90; n++) {
    // The height is taken out as a number before the step, because the position may be updated in
    // place.
    const { y } = character.pos;
    steepest = Math.max(steepest, world.act(character, 1 / 60, { moveY: 1 }).pos.y - y);
  }
  expect(character.pos.y).toBeCloseTo(2);
  // The ramp rises at 45°, so a frame at 3.5 m/s climbs about 0.06 m. The limit is some two
  // frames' worth, which a jolt at the upper edge would exceed.
  expect(steepest).toBeLessThan(0.12);
});

/** A wall along a line, cut into strips, that faces the side to the left of it. */
function wall([ax, az]: Point, [bx, bz]: Point, strips = 1): number[] {
  // Maps a fraction of the line and a height to a point, so neighbouring strips share their
  // corners exactly.
  const at = (part: number, y: number): Vector3Tuple => [ax + (bx - ax) * part, y, az + (bz - az) * part];
  return Array.from({ length: strips }, (_, n) =>
    quad(at(n / strips, 0), at((n + 1) / strips, 0), at((n + 1) / strips, 4), at(n / strips, 4)),
  ).flat();
}
type Point = readonly [x: number, z: number];

/** A valley along the x axis, curved around a line `radius` above its bottom. */
const halfPipe = (radius: number): number[] =>
  Array.from({ length: 24 }, (_, n) => {
    const [from, to] = [n, n + 1].map((edge): readonly [number, number] => {
      // Runs from −1.4 to 1.4 radians over 24 strips, with 0 at edge 12, the bottom. With a radius
      // of 4 the rims are about 3.3 m high at z = ±3.9. The pairs hold height and z here, not x
      // and z.
      const angle = (edge / 12 - 1) * 1.4;
      return [radius - radius * Math.cos(angle), radius * Math.sin(angle)];
    }) as [Point, Point];
    return quad([-9, to[0], to[1]], [9, to[0], to[1]], [9, from[0], from[1]], [-9, from[0], from[1]]);
  }).flat();

describe('holds still where it can get no further', () => {
  const corner = (degrees: number): number[] => {
    // Dividing by 360 and not 180 gives half the opening angle, in radians, as each wall leans
    // away from the z axis by half. The tip is at z = −3.
    const half = (degrees * Math.PI) / 360;
    const [x, z] = [9 * Math.sin(half), 9 * Math.cos(half) - 3];
    return [...wall([-x, z], [0, -3], 9), ...wall([0, -3], [x, z], 9)];
  };
  // The passage is 0.84 m wide, less than the 0.9 m that a body of radius 0.45 m needs.
  const gap = [
    ...wall([-9, -2], [-0.42, -2]),
    ...wall([-0.42, -2], [-0.42, -6]),
    ...wall([0.42, -6], [0.42, -2]),
  ];
  test.each<[string, number[], yaw?: number]>([
    ['a wall of small triangles', wall([-9, -2], [9, -2], 90)],
    ['a corner of 20°', corner(20)],
    ['a corner of 40°, at an angle', corner(40), 0.2],
    ['a gap that is a little too narrow', [...gap, ...wall([0.42, -2], [9, -2])]],
    ['a half pipe', halfPipe(4)],
    ['a half pipe, at an angle', [...halfPipe(4), ...wall([-3, 9], [-3, -9])], 0.4],
  ])('%s', (_, parts, yaw = 0) => {
    // The distance that obstacles may push a body depends on the length of the step, so jitter can
    // appear at one frame rate and not at another.
    for (const dt of [1 / 20, 1 / 60, 1 / 144]) {
      const world = meshWorld(floor, parts);
      const character = world.character();
      character.yaw = yaw;
      const run = { moveY: 1, sprint: true };
      world.act(character, 3, run, dt);
      const { x, y, z } = character.pos;
      for (let n = 0; n < 12; n++) {
        const { pos } = world.act(character, dt, run, dt);
        // Each frame is compared with the place reached after 3 s and not with the frame before,
        // so slow drift fails as well as trembling.
        expect(Math.hypot(pos.x - x, pos.y - y, pos.z - z)).toBeLessThan(0.003);
      }
      // Holding still must not mean being stuck: walking backwards has to lead out.
      expect(world.act(character, 1, { moveY: -1 }, dt).pos.distanceTo({ x, y, z })).toBeGreaterThan(1);
    }
  });
});

describe('ceilings', () => {
  /** Falls from 3 m at z = 0 to 1 m at z = −6. */
  const eaves = quad([-9, 1, -6], [9, 1, -6], [9, 3, 0], [-9, 3, 0]);

  test.each([1 / 20, 1 / 60])('stop a body where they get too low, and let it slide along (%f s)', (dt) => {
    const world = meshWorld(floor, eaves);
    const character = world.character(-6, 0);
    // The eaves drop a third of a metre per metre, so at z = −3.1 they are about 1.97 m high.
    expect(world.act(character, 3, { moveY: 1, sprint: true }, dt).pos.z).toBeCloseTo(-3.1, 0);
    character.yaw = -1;
    const { x, z } = character.pos;
    world.act(character, 2, { moveY: 1 }, dt);
    // Turned by −1 radian, the body heads for +x and −z. In 2 s it would walk 7 m, and the x share
    // of 7 × sin(1), about 5.9 m, must survive in full while the ceiling blocks the z share.
    expect(character.pos.x - x).toBeCloseTo(7 * Math.sin(1), 1);
    expect(character.pos.z).toBeCloseTo(z, 1);
  });

  test('let a body out that is already below too low a one, and along it', () => {
    const world = meshWorld(floor, eaves);
    // At z = −4 the ceiling is only 1.67 m high. From there the body may walk sideways and
    // outwards at its full 3.5 m/s, but not deeper.
    const character = world.character(0, -4);
    expect(world.act(character, 1, { moveX: 1 }).pos.x).toBeCloseTo(3.5, 1);
    expect(world.act(character, 1, { moveY: 1 }).pos.z).toBeCloseTo(-4, 1);
    expect(world.act(character, 1, { moveY: -1 }).pos.z).toBeCloseTo(-0.5, 1);
  });
});

test('climbs a ramp beside a wall as fast as without one, at every frame rate', () => {
  const ramp = quad([-5, 0, 0], [5, 0, 0], [5, 6, -20], [-5, 6, -20]);
  const world = meshWorld(floor, ramp, quad([-2, -1, 0], [-2, -1, -20], [-2, 9, -20], [-2, 9, 0]));
  for (const dt of [1 / 20, 1 / 60, 1 / 144]) {
    const character = world.character(-1.5, -1, 0.3);
    character.yaw = 0.5;
    world.act(character, 2, { moveY: 1 }, dt);
    // The wall takes the sideways share of the 7 m walked in 2 s. The share along it, 7 × cos(0.5)
    // or about 6.1 m, must remain whole.
    expect(character.pos.z).toBeCloseTo(-1 - 7 * Math.cos(0.5), 1);
  }
});

test('does not crawl through a wall of small triangles', () => {
  // Twenty boxes 0.1 m high make a wall of 2 m. Each alone is low enough to look like a step.
  const strips = Array.from({ length: 20 }, (_, n) => box(0, n * 0.1 + 0.05, -3, 9, 0.1, 0.1));
  const world = meshWorld(floor, ...strips);
  const character = world.act(world.character(), 6, { moveY: 1, prone: true });
  // Without this, a body that had stood up would pass the test without having crawled.
  expect(character.stance).toBe('prone');
  expect(character.pos.z).toBeGreaterThan(-3);
});

test.each([1 / 20, 1 / 60, 1 / 144])('does not end inside a steep slope when it jumps at it (%f s)', (dt) => {
  const height = 4;
  const run = height / Math.tan(Math.PI / 3);
  const slope = quad([-9, 0, -3], [9, 0, -3], [9, height, -3 - run], [-9, height, -3 - run]);
  const world = meshWorld(floor, slope);
  const character = world.character();
  const jump = { moveY: 1, sprint: true };
  world.act(character, 0.3, jump, dt);
  for (let time = 0; time < 2; time += dt) {
    character.jump();
    const { x, z } = world.act(character, dt, jump, dt).pos;
    // The height of the 60° slope at z, or of the floor before it: at z = −4 it is 1.73 m.
    const surface = Math.max(0, (-3 - z) * Math.tan(Math.PI / 3));
    expect(character.pos.y - surface, `at ${x}, ${z}`).toBeGreaterThan(-0.1);
  }
});

test.each([
  ['human', 0.9, 3.1],
  ['giant', 2, 1.8],
])(
  'a %s jumps onto a crate of %f m or comes down beside it, and never ends inside',
  (body, height, nearest) => {
    const world = meshWorld(floor, box(0, height / 2, -4, 3, height, 2));
    const bodies = new BodyRegistry();
    // Its step height of 1.2 m is below the crate's 2 m, so it has to jump too.
    bodies.define('giant', { height: 3, eyeHeight: 2.8, stepUp: 1.2 });
    world.packages = { ...world.packages, bodies };
    // The crate's front is at z = −3, so this is the distance to it at the start. A frame covers
    // about 0.024 m at walking speed, so steps of 0.004 m meet the edge at many points within a
    // frame.
    for (let distance = nearest; distance < nearest + 0.6; distance += 0.004) {
      const character = world.character(0, distance - 3);
      character.setBody(body);
      world.act(character, 1 / 144, { moveY: 1 }, 1 / 144);
      character.jump();
      const { y, z } = world.act(character, 0.8, { moveY: 1 }, 1 / 144).pos;
      // Past the front, the middle of the body is over the crate, and then its feet must be on
      // top. Starts that fall short are not checked.
      if (z < -3.01) expect(y, `from ${distance} m`).toBeCloseTo(height, 1);
    }
  },
);

test('is pushed straight out of a wall of small triangles, however close to it', () => {
  const { staticMeshes } = meshWorld(floor, wall([-9, -2], [9, -2], 90)).map;
  for (const away of [0.3, 0.1, 0.006]) {
    // The strips are 0.2 m wide with a seam at x = 0, so the body is just beside one. It must
    // still leave at a right angle: x stays 0.03 and z becomes −2 + 0.45 = −1.55.
    const pos = new V(0.03, 0, away - 2);
    staticMeshes?.pushOut(pos, 1.95, 0.45, 0.8);
    expect([pos.x, pos.z]).toEqual([expect.closeTo(0.03), expect.closeTo(-1.55)]);
  }
});
