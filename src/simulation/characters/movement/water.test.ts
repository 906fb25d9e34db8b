import { expect, test, vi } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';

/** A beach sloping down towards −Z, with the water level at 0. */
const beach = (): WalkingWorld => {
  const world = new WalkingWorld(kitMap(() => {}, { heightAt: (_, z) => 1 + z * 0.25, size: 60 }));
  world.water = 0;
  return world;
};
const swimmer = (world: WalkingWorld): Character => world.act(world.character(0, -20), 0.1);

test('wades, swims where it is deep, and stands up at the shore', () => {
  const world = beach();
  const character = world.character(0, 0, 1);
  world.act(character, 1.8, { moveY: 1 });
  expect(character).toMatchObject({ state: 'ground', pos: { y: expect.closeTo(-0.575, 1) } });
  world.act(character, 2, { moveY: 1 });
  expect(character).toMatchObject({ state: 'swim', pos: { y: 0 } });
  expect(character.eyeWorld(new V()).y).toBeCloseTo(0.18);
  world.act(character, 4, { moveY: -1 });
  expect(character.state).toBe('ground');
});

test('tires in the water, and drowns with its health untouched', () => {
  const world = beach();
  const character = swimmer(world);
  world.act(character, 10);
  expect(character.stamina).toBeCloseTo(60, 0);
  world.act(character, 5, { moveY: 1 });
  expect(character.stamina).toBeCloseTo(25, 0);
  world.act(character, 7);
  expect(character).toMatchObject({ state: 'drown', alive: false, diedOn: 'water', health: 100 });
  expect(world.died).toEqual([character]);
  expect(character.hitTop).toBe(Number.NEGATIVE_INFINITY);
  world.act(character, 3);
  expect(character.state).toBe('dead');
  expect(world.died).toHaveLength(1);
});

test.each([
  [20, true],
  [40, false],
])('drowning %d s after a hit is credited to its attacker: %s', (seconds, isCredited) => {
  const world = beach();
  const [victim, attacker] = [swimmer(world), world.character(0, 0, 0, { team: 'blue' })];
  victim.damage(1, undefined, attacker);
  world.time += seconds;
  victim.stamina = 0;
  world.act(victim, 0.1);
  expect([victim.state, victim.lastAttacker === attacker]).toEqual(['drown', isCredited]);
});

test.each([
  [0.5, 'drown'],
  [4, 'swim'],
])('whoever runs into the sea exhausted has time to turn back, and after %f s ashore: %s', (rest, state) => {
  const world = beach();
  const sea = { x: 0, y: -4, z: -20 };
  const run = { moveY: 1, sprint: true };
  const character = world.character();
  const enter = (): void => {
    character.stamina = 2;
    character.placeOnGround(sea);
  };
  enter();
  expect(world.act(character, 3, run)).toMatchObject({ state: 'swim', sprinting: false });
  character.placeOnGround({ x: 0, y: 3, z: 10 });
  world.act(character, rest);
  enter();
  expect(world.act(character, 3, run).state).toBe(state);
});

test('a jump into deep water is a swim', () => {
  const world = beach();
  const character = world.character(0, -20);
  character.pos.y = 5;
  character.setState('air');
  expect(world.act(character, 2).state).toBe('swim');
});

test('a wader can jump', () => {
  const world = beach();
  const character = world.character(0, -6, -0.5);
  expect([character.state, character.jump()]).toEqual(['ground', true]);
  world.act(character, 0.3);
  expect([character.state, character.pos.y > 0.4]).toEqual(['air', true]);
  expect(world.act(character, 1).state).toBe('ground');
});

test.each([0.3, 0.5, 0.85])('a jump in water %s m deep ends on the ground, with a splash', (depth) => {
  const world = beach();
  const splash = vi.spyOn(world.effects, 'burst');
  const character = world.character(0, -4 * (1 + depth), -depth);
  character.jump();
  const states = new Set<string>();
  for (let n = 0; n < 60; n++) states.add(world.act(character, 1 / 60).state);
  expect([...states]).toEqual(['air', 'ground']);
  expect(splash).toHaveBeenCalledTimes(1);
});

test('health comes back after a while without hits, where the mode lets it', () => {
  const world = beach();
  const character = world.character(0, 10, 3);
  character.health = 40;
  expect(world.act(character, 5.9).health).toBe(40);
  expect(world.act(character, 1.1).health).toBeCloseTo(46, 0);
  world.mode = { regenAbove: 0.5 };
  character.health = 40;
  expect(world.act(character, 1).health).toBe(40);
});
