/*
 * Checks the triangle index from outside, with hand-made meshes whose answers can be worked out on
 * paper or by brute force. Helpers turn world-space corners into mesh objects and add them to a
 * fresh index without a scene, so just the collision part is exercised. The index then answers
 * rays, floor heights, body fits, pushes and box overlaps. Expected numbers follow from three
 * facts: a body is 1.95 high and 0.45 in radius, floors have to face up, and the default step is
 * 0.35.
 */
import { describe, expect, it } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { Ray, Triangle } from '#scene/three.ts';
import { StaticMeshIndex } from './staticMeshIndex.ts';
import { box, quad } from './testing/shapes.ts';

/**
 * Geometry is stored as fractions of the object's size, so dividing by this and sizing the object
 * by it cancel out. Corners up to ±50 m become fractions within ±0.5, the range to which the
 * random soup below is clamped.
 */
const SCALE = 100;

/** A mesh object with the given world-space triangles (metres). */
const mesh = (corners: number[], properties?: PlainRecord, id = 'mesh'): MapObject => ({
  id,
  type: 'mesh',
  position: [0, 0, 0],
  size: [SCALE, SCALE, SCALE],
  yaw: 0,
  color: 0xffffff,
  properties,
  geometry: { positions: corners.map((value) => value / SCALE) },
});
/**
 * Passes no scene, so no visuals are made. Meshes go in as given, and several may share the
 * default id.
 */
const indexOf = (...meshes: MapObject[]): StaticMeshIndex => {
  const index = new StaticMeshIndex();
  for (const object of meshes) index.add(object);
  return index;
};
/**
 * The corners run counter-clockwise seen from above, so the normal points up and the floor can be
 * stood on. Reversing them would make an underside.
 */
const floor = (y: number, half = 20): number[] =>
  quad([-half, y, half], [half, y, half], [half, y, -half], [-half, y, -half]);

/**
 * Positions are stored as 32-bit floats, so exact comparison with decimals such as 1.549 would
 * fail.
 */
const rounded = (values: readonly number[]): number[] => values.map((value) => Number(value.toFixed(4)));

const HEIGHT = 1.95;
const RADIUS = 0.45;
const up = new V(0, 1, 0);

// The first corner shows the order of steps: (0.5, 0.5, 0) scales to (1, 2, 0), turns by 90° to
// (0, 2, -1) and moves to (10, 7, -4). Turning before scaling would stretch it along the wrong
// axis.
it('stands where the object is placed, scaled along its own axes and turned', () => {
  const index = new StaticMeshIndex();
  index.add({
    ...mesh([]),
    position: [10, 5, -3],
    size: [2, 4, 6],
    yaw: Math.PI / 2,
    geometry: { positions: [0.5, 0.5, 0, 0, 0.5, 0.5, 0, 0.25, 0] },
  });
  const [corners = []] = index.physics;
  expect(rounded([...corners])).toEqual([10, 7, -4, 13, 7, -3, 10, 6, -3]);
});

it('matches a brute-force search, also where triangles are much larger or smaller than others', () => {
  const random = mulberry32(5);
  const spread = (size: number): number => (random() - 0.5) * size;
  const soup = Array.from({ length: 600 }, (_, n) => {
    // Of the 600 triangles, every twentieth spans up to 60 m, and other multiples of three just
    // 0.3 m, so that large and tiny boxes overlap in the tree.
    const size = n % 20 === 0 ? 60 : n % 3 === 0 ? 0.3 : 4;
    const at = [spread(80), spread(20), spread(80)];
    return Array.from({ length: 9 }, (_, part) =>
      Math.max(-50, Math.min(50, (at[part % 3] ?? 0) + spread(size))),
    );
  }).flat();
  const index = indexOf(mesh(soup));
  // The reference search reads the index's own triangles, so both sides work on the same rounded
  // coordinates and differ just in how they search.
  const triangles = index.triangles.map(({ tri: { a, b, c } }) => new Triangle(a, b, c));
  const point = new V();
  let hits = 0;
  for (let n = 0; n < 2000; n++) {
    const ray = new Ray(
      new V(spread(100), spread(30), spread(100)),
      new V(spread(1), spread(1), spread(1)).normalize(),
    );
    // Starts at the ray's range, and a hit has to be strictly nearer, which matches the index: a
    // triangle exactly at the end doesn't count.
    let nearest = 60;
    let hit: string | undefined;
    for (const { a, b, c } of triangles) {
      if (!ray.intersectTriangle(a, b, c, false, point)) continue;
      const distance = point.distanceTo(ray.origin);
      if (distance >= nearest) continue;
      nearest = distance;
      hit = 'mesh';
    }
    const expected = index.ray(ray.origin, ray.direction, 60);
    expect(expected?.mesh).toBe(hit);
    if (!expected) continue;
    expect(expected.t).toBeCloseTo(nearest, 6);
    hits++;
  }
  // Guards against a test that passes because nearly all rays miss.
  expect(hits).toBeGreaterThan(500);

  // Corners are clamped to 50 m, so a ray from 100 m down passes every floor. The filter at 0.6
  // repeats the slope limit for standing, the cosine of about 53°.
  for (let n = 0; n < 500; n++) {
    const from = new V(spread(90), 100, spread(90));
    const down = new Ray(from, new V(0, -1, 0));
    const floors = index.triangles
      .filter(({ normal }) => normal.y >= 0.6)
      .flatMap(({ tri: { a, b, c } }) => (down.intersectTriangle(a, b, c, false, point) ? [point.y] : []))
      .sort((a, b) => a - b);
    const expected = index.heights(from.x, from.z);
    expect(rounded(expected)).toEqual(rounded(floors));
  }
});

it('finds all of more triangles in one place than the tree’s boxes can count', () => {
  // One triangle, the half of the square where x + z ≥ 0, which holds the queried point (0.2,
  // 0.2). Its 70,000 copies lie at one height and so count as a single floor.
  const one = floor(1, 1).slice(0, 9);
  const index = indexOf(mesh(Array.from({ length: 70_000 }, () => one).flat()), mesh(floor(2), {}, 'above'));
  expect(index.triangleCount).toBe(70_002);
  expect(index.heights(0.2, 0.2)).toEqual([1, 2]);
});

describe('floors', () => {
  // Climbs `rise` metres over a run of 10. A rise of 13.3 gives a normal with y = 0.601, just
  // walkable, and 13.8 gives 0.587, just too steep. The query at z = 5 is halfway up, hence 6.65.
  // It also lies on the diagonal that both triangles share, and must still give one floor.
  const slope = (rise: number): number[] => quad([0, 0, 10], [4, 0, 10], [4, rise, 0], [0, rise, 0]);
  // The upper layer is added first to show that results are sorted by height. Floors 4 mm apart
  // merge into the lower one, while 6 mm keeps them separate.
  it.each<[string, StaticMeshIndex, number[]]>([
    ['two layers', indexOf(mesh(floor(3)), mesh(floor(0))), [0, 3]],
    ['the same floor twice', indexOf(mesh(floor(1)), mesh(floor(1.004))), [1]],
    ['floors just apart', indexOf(mesh(floor(1)), mesh(floor(1.006))), [1, 1.006]],
    ['an underside', indexOf(mesh(quad([-9, 1, -9], [9, 1, -9], [9, 1, 9], [-9, 1, 9]))), []],
    ['nothing to walk on', indexOf(mesh(floor(1), { walkable: false })), []],
    ['nothing solid', indexOf(mesh(floor(1), { solid: false })), []],
    ['a slope of 53°', indexOf(mesh(slope(13.3))), [6.65]],
    ['a slope of 54°', indexOf(mesh(slope(13.8))), []],
  ])('%s', (_, index, floors) => {
    expect(rounded(index.heights(2, 5))).toEqual(floors);
  });
});

// The floor's two triangles take 18 floats and the flat one 9, so the physics gets 27, but the
// queries see two triangles. The ghost mesh adds no array at all.
it('keeps triangles without area for the physics alone, and leaves out what is not solid', () => {
  const flat = [0, 0, 0, 1, 0, 0, 2, 0, 0];
  const index = indexOf(mesh([...floor(0), ...flat]), mesh(floor(1), { solid: false }, 'ghost'));
  expect(index.triangles).toHaveLength(2);
  expect(index.physics.map(({ length }) => length)).toEqual([27]);
});

describe('rays', () => {
  // From y = 0 the ray up meets the lower floor from below at t = 2. With a range of exactly 2 it
  // misses, since the end is exclusive.
  const index = indexOf(mesh(floor(2), {}, 'low'), mesh(floor(4), {}, 'high'));
  it('meet either side of the first triangle before their end', () => {
    const origin = new V(1, 0, 1);
    expect(index.ray(origin, up, 9)).toEqual({ t: 2, effect: 'stone', mesh: 'low' });
    expect(index.ray(origin, up, 2)).toBeUndefined();
    expect(index.ray(origin, new V(1, 0, 0), 9)).toBeUndefined();
    expect(index.ray(new V(1, 9, 1), new V(0, -1, 0), 9)?.mesh).toBe('high');
  });
  it('skip triangles that the filter rejects', () => {
    expect(index.ray(new V(1, 0, 1), up, 9, ({ id }) => id === 'high')?.t).toBe(4);
  });
});

describe('bodies', () => {
  // A wall along x = 2, a low kerb and a beam over the ground.
  const room = indexOf(
    mesh(floor(0)),
    mesh(box(2.5, 2, 0, 1, 4, 20), {}, 'wall'),
    mesh(box(-3, 0.15, 0, 1, 0.3, 20), {}, 'kerb'),
    mesh(box(0, 2.3, 8, 2, 0.4, 2), {}, 'beam'),
  );
  // The wall's face is at x = 2: from 1.54 the body reaches 1.99, from 1.6 it reaches 2.05. The
  // kerb's edge is 0.1 m away, but its top at 0.3 is under the default step of 0.35. The beam's
  // underside at 2.1 clears the 1.95 m body.
  it.each<[string, [x: number, z: number], boolean]>([
    ['in the open', [0, 0], true],
    ['beside the wall', [1.54, 0], true],
    ['in the wall’s face', [1.6, 0], false],
    ['over a kerb that it can step over', [-2.4, 0], true],
    ['under a beam above its head', [0, 8], true],
  ])('fits %s', (_, [x, z], expected) => {
    expect(room.fits(x, z, 0, HEIGHT, RADIUS)).toBe(expected);
  });
  // A height of 2.2 hits the beam at 2.1, also from z = 6.7, where the beam's edge is 0.3 m from
  // the axis and so within the radius. The kerb's top at 0.3 is ignored with a step of 0.35 and
  // blocks with 0.25.
  it('needs room over its head, and not over what it steps onto', () => {
    expect(room.headroom(0, 8, 0, 2.2, RADIUS, 0.35)).toBe(false);
    expect(room.headroom(0, 6.7, 0, 2.2, RADIUS, 0.35)).toBe(false);
    expect(room.headroom(-3, 0, 0, HEIGHT, RADIUS, 0.35)).toBe(true);
    expect(room.headroom(-3, 0, 0, HEIGHT, RADIUS, 0.25)).toBe(false);
  });
  it('is pushed off a wall to the side where it stands, at its own height', () => {
    // The result is the face at 2 minus the radius and a gap of 1 mm. At x = 2 the axis lies in
    // the face itself, where a distance of zero gives no direction to push along.
    for (const x of [1.7, 1.999, 2]) {
      const p = new V(x, 0, 1);
      room.pushOut(p, HEIGHT, RADIUS);
      expect(p.x).toBeCloseTo(1.549, 3);
      expect(rounded([p.y, p.z])).toEqual([0, 1]);
    }
  });
  it('is pushed as far by a wall of small triangles, in any order', () => {
    // The strips abut, so faces lie hidden between them. These must not shift the body along the
    // wall, whichever triangle comes first.
    const strips = Array.from({ length: 40 }, (_, n) => box(2.5, 2, n / 2 - 10, 1, 4, 0.5));
    for (const parts of [strips, strips.toReversed()]) {
      const p = new V(1.8, 0, 1.1);
      indexOf(...parts.map((part) => mesh(part))).pushOut(p, HEIGHT, RADIUS);
      expect(rounded([p.x, p.z])).toEqual([1.549, 1.1]);
    }
  });
  it('is pushed out of both walls of a corner, and to the middle where there is no room', () => {
    const corner = indexOf(mesh(box(2.5, 2, 0, 1, 4, 20)), mesh(box(0, 2, 2.5, 20, 4, 1)));
    // The gap runs from x = 1.2 to 2, which is 0.8 m for a body 0.9 m wide, so the best place is
    // the middle at 1.6.
    const gap = indexOf(mesh(box(2.5, 2, 0, 1, 4, 20)), mesh(box(0.7, 2, 0, 1, 4, 20)));
    const p = new V(1.8, 0, 1.7);
    corner.pushOut(p, HEIGHT, RADIUS);
    expect(rounded([p.x, p.z])).toEqual([1.549, 1.549]);
    gap.pushOut(p.set(1.9, 0, 1), HEIGHT, RADIUS);
    expect(p.x).toBeCloseTo(1.6, 3);
    expect(p.z).toBeCloseTo(1, 6);
  });
  it('tells which wall it touches, and where', () => {
    const [contact] = room.wallContacts(new V(1.7, 0, 1), HEIGHT, RADIUS);
    expect(contact?.row.id).toBe('wall');
    expect(contact?.distance).toBeCloseTo(0.3, 6);
    expect(contact?.pair[1].x).toBe(2);
    // The body stands on the floor here, which isn't reported as a wall.
    expect(room.wallContacts(new V(0, 0, 1), HEIGHT, RADIUS)).toEqual([]);
  });
});

it('lets a body climb one tread at a time, and none that is too high or under a ceiling', () => {
  const stairs = Array.from({ length: 5 }, (_, n) =>
    box(n + 0.5, (n + 1) * 0.15, 0, 1, (n + 1) * 0.3, 4),
  ).flat();
  const index = indexOf(mesh(floor(0)), mesh(stairs));
  // The first tread starts at x = 0, 0.3 m ahead and so under the body's radius. Its top at 0.3 is
  // within a step of 0.35, but not of 0.2.
  const feet = new V(-0.3, 0, 0);
  expect(index.supportHeight(feet, HEIGHT, RADIUS, 0.35)).toBeCloseTo(0.3, 5);
  expect(index.supportHeight(feet, HEIGHT, RADIUS, 0.2)).toBe(0);
  expect(index.supportHeight(new V(-3, 0, 0), HEIGHT, RADIUS, 0.35)).toBe(0);
  // The next tread is out of reach from the starting height.
  expect(index.supportHeight(new V(0.7, 0.3, 0), HEIGHT, RADIUS, 0.35, 0)).toBe(0.3);
  // The ceiling's underside is at 2.15. On the tread the head would reach 2.25, so the body stays
  // on the ground, where 1.95 fits.
  const low = indexOf(mesh(floor(0)), mesh(stairs), mesh(box(0.5, 2.3, 0, 3, 0.3, 4)));
  expect(low.supportHeight(feet, HEIGHT, RADIUS, 0.35)).toBe(0);
});

it('tests a rotated box against triangles', () => {
  const index = indexOf(mesh(floor(2, 1)));
  // The floor ends at x = 1 and the box reaches 1 m along x at yaw 0. From 1.9 it overlaps, from 2
  // it touches, which counts, and turned by 90° its narrow side falls short.
  const meets = (x: number, yaw: number, minY = 1, maxY = 3): boolean =>
    index.intersectsBox(OrientedRect.ofBox(x, 0, 2, 0.2, yaw), minY, maxY);
  expect(meets(1.9, 0)).toBe(true);
  expect(meets(2.1, 0)).toBe(false);
  expect(meets(1.9, Math.PI / 2)).toBe(false);
  expect(meets(2, 0)).toBe(true);
  expect([meets(0, 0.3, 2, 3), meets(0, 0.3, 2.01, 3), meets(0, 0.3, 0, 1.99)]).toEqual([true, false, false]);
});

// The queries have to work on an empty tree: no floors, no hits, and a point that stays where it
// was.
it('handles a map without triangles', () => {
  const index = new StaticMeshIndex();
  const p = new V(1, 2, 3);
  index.pushOut(p, HEIGHT, RADIUS);
  expect(p).toEqual(new V(1, 2, 3));
  expect(index.heights(0, 0)).toEqual([]);
  expect(index.ray(p, up, 100)).toBeUndefined();
  expect(index.fits(0, 0, 0, HEIGHT, RADIUS)).toBe(true);
});
