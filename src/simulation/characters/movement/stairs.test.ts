// Walking on triangle meshes.
import { expect, test } from 'vitest';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { StaticMeshIndex } from '../../map/staticMesh/staticMeshIndex.ts';
import { box, quad } from '../../map/staticMesh/testing/shapes.ts';
import { kitMap } from '../../testing/kitMap.ts';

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
  for (let n = 0; n < 110; n++) heights.push(world.act(character, 1 / 60, { moveY: 1 }).pos.y);
  expect(character.pos.y).toBeCloseTo(2.5);
  expect(Math.max(...heights.map((y, n) => y - (heights[n - 1] ?? y)))).toBeLessThan(0.51);
  expect(world.act(character, 2, { moveY: -1 }).pos.y).toBeCloseTo(0);
  expect(character.state).toBe('ground');
});

test('does not climb under a ceiling that leaves no room', () => {
  const world = meshWorld(floor, ...stairs, box(0, 2.3, -4, 4, 0.2, 3));
  const character = world.act(world.character(0, 0, 0), 3, { moveY: 1 });
  expect(character.pos.y).toBeLessThan(0.6);
  expect(character.pos.y).toBeGreaterThanOrEqual(0);
});

test('stands on a slope, and not above it', () => {
  const slope = 1 / 3;
  const world = meshWorld(quad([-5, 0, 0], [5, 0, 0], [5, 20 * slope, -20], [-5, 20 * slope, -20]));
  const character = world.character(0, -1, slope);
  for (const moveY of [1, 0, -1]) {
    const { pos } = world.act(character, 0.5, { moveY });
    expect(Math.abs(pos.y + pos.z * slope)).toBeLessThan(0.03);
  }
});

test('walks off the end of a ramp without a jolt', () => {
  const top = quad([-5, 2, -2], [5, 2, -2], [5, 2, -9], [-5, 2, -9]);
  const world = meshWorld(floor, quad([-5, 0, 0], [5, 0, 0], [5, 2, -2], [-5, 2, -2]), top);
  const character = world.character(0, 1, 0);
  let steepest = 0;
  for (let n = 0; n < 90; n++) {
    const { y } = character.pos;
    steepest = Math.max(steepest, world.act(character, 1 / 60, { moveY: 1 }).pos.y - y);
  }
  expect(character.pos.y).toBeCloseTo(2);
  expect(steepest).toBeLessThan(0.12);
});
