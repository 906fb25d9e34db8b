// Jumping at things whose tops are no floors.
import { expect, test } from 'vitest';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import type { Kit } from '#simulation/map/kit.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { SmallWorld } from './testing/smallWorld.ts';

/** In metres per step: somebody who sprints while sliding off something, and the start of a jump. */
const MAX_STEP = { across: 0.17, up: 0.11 };
const AHEAD = { moveY: 1 };

/** Moves the character, which must not be thrown or lifted. */
function act(character: Character, seconds: number, input: Partial<CharacterInput> = {}): Character {
  Object.assign(character.input, { moveY: 0, sprint: false, crouch: false, ...input });
  for (let step = 0; step < seconds * 60; step++) {
    const { x, y, z } = character.pos;
    character.update(1 / 60);
    const { pos } = character;
    expect(Math.hypot(pos.x - x, pos.z - z), `at ${pos.toArray()}`).toBeLessThan(MAX_STEP.across);
    expect(pos.y - y, `at ${pos.toArray()}`).toBeLessThan(MAX_STEP.up);
  }
  return character;
}

function jump(character: Character, input: Partial<CharacterInput>): Character {
  expect(character.jump()).toBe(true);
  return act(character, 0.45, input);
}

/** All have their front at z = −2. */
const OBSTACLES: [string, number, (kit: Kit) => unknown][] = [
  ['a kerb', 0.3, (kit) => kit.solid(0, -5, 4, 6, 0, 0, 0.3)],
  ['a container', 1.1, (kit) => kit.solid(0, -5, 4, 6, 0, 0, 1.1)],
  ['a chest-high block', 1.5, (kit) => kit.authoredSolid(0, -5, 4, 6, 0, 0, 1.5, false)],
  ['a fountain', 0.8, (kit) => kit.circle(0, -5, 3, 0.8)],
];

test.each(OBSTACLES)('%s stops walkers, and carries those who jump onto it', (_name, top, build) => {
  const world = new SmallWorld(kitMap(build));
  const character = act(world.character(), 1, AHEAD);
  expect(character.pos).toMatchObject({ y: 0, z: expect.closeTo(-1.55) });
  jump(character, AHEAD);
  expect(act(character, 0.5)).toMatchObject({ state: 'ground', pos: { y: top } });
  expect(act(character, 1, { crouch: true }).pos.y).toBe(top);
  character.yaw = Math.PI;
  act(character, 2.5, { ...AHEAD, crouch: true });
  expect(character).toMatchObject({ state: 'ground', pos: { y: 0 } });
  expect(act(character, 0.5).pos.z).toBeGreaterThan(-1.56);
});

test.each([0.1, 0.2, 0.3, 0.4, 0.5])('a fence is jumped over %d s after the start of a run', (seconds) => {
  const world = new SmallWorld(kitMap((kit) => kit.solid(0, -2, 20, 0.1, 0, 0, 1.15)));
  const runner = act(world.character(), seconds, AHEAD);
  expect(act(jump(runner, AHEAD), 1, AHEAD).pos.z).toBeLessThan(-2.5);
});

test('nobody jumps onto what has no room on top, or stays up when it is removed', () => {
  const map = kitMap((kit) => {
    kit.solid(0, -3, 4, 2, 0, 0, 1);
    kit.solid(0, -3, 4, 2, 0, 2.7, 3);
  });
  const world = new SmallWorld(map);
  const character = act(world.character(), 1, AHEAD);
  act(jump(character, AHEAD), 1, AHEAD);
  expect(character).toMatchObject({ state: 'ground', pos: { y: 0, z: expect.closeTo(-1.55) } });

  character.placeOnGround({ x: 0, y: 3, z: -3 });
  expect(act(character, 0.5).pos.y).toBe(3);
  map.solidIndex.cells.clear();
  expect(act(character, 1).pos.y).toBe(0);
});

test.each([
  [0.9, 0],
  [1.1, 2],
])('a body whose steps are at most %f m climbs blocks of 1 m up to %d m', (stepUp, top) => {
  const world = new SmallWorld(
    kitMap((kit) => {
      for (const [n, height] of [1, 2, 3.2].entries())
        kit.authoredSolid(0, -3 - 2 * n, 4, 2, 0, 0, height, true);
    }),
  );
  world.packages.bodies.define('giant', { height: 3, eyeHeight: 2.8, radius: 0.8, stepUp });
  const giant = world.character();
  giant.setBody('giant');
  giant.input.moveY = 1;
  for (let step = 0; step < 180; step++) giant.update(1 / 60);
  expect(giant).toMatchObject({ state: 'ground', pos: { y: top, z: expect.closeTo(-1.2 - 2 * top) } });
});

test('a small body that crouches stays above the ground, and on its side of a wall', () => {
  const world = new SmallWorld(kitMap((kit) => kit.solid(0, -2, 20, 0.2, 0, 0, 3)));
  world.packages.bodies.define('cat', { height: 0.5, eyeHeight: 0.4, radius: 0.2 });
  const cat = world.character();
  cat.setBody('cat');
  act(cat, 3, { ...AHEAD, crouch: true });
  expect(cat.eyeHeight).toBeGreaterThan(0.1);
  expect(cat.pos.z).toBeGreaterThan(-2);
});

test('whoever comes down beside something taller slides off it', () => {
  const world = new SmallWorld(kitMap((kit) => kit.solid(0, -3, 4, 2, 0, 0, 0.6)));
  const character = world.character(0, -1.95);
  character.pos.y = 1.5;
  character.setState('air');
  expect(act(character, 1)).toMatchObject({ state: 'ground', pos: { y: 0, z: expect.closeTo(-1.55) } });
});

test('a jump in a doorway ends at the lintel', () => {
  const world = new SmallWorld(kitMap((kit) => kit.solid(0, -2, 4, 0.2, 0, 2.1, 3)));
  for (let z = -1; z > -3; z -= 0.1) {
    const character = act(jump(world.character(0, z), {}), 0.5);
    expect(character).toMatchObject({ state: 'ground', pos: { y: 0 } });
    act(jump(world.character(0, z), AHEAD), 0.5, AHEAD);
  }
});
