import { expect, test } from 'vitest';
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
const swimmer = (world: WalkingWorld): Character => world.act(world.person(0, -20), 0.1);

test('wades, swims where it is deep, and stands up at the shore', () => {
  const world = beach();
  const person = world.person(0, 0, 1);
  world.act(person, 1.8, { moveY: 1 });
  expect(person).toMatchObject({ state: 'ground', pos: { y: expect.closeTo(-0.575, 1) } });
  world.act(person, 2, { moveY: 1 });
  expect(person).toMatchObject({ state: 'swim', pos: { y: 0 } });
  expect(person.eyeWorld(new V()).y).toBeCloseTo(0.18);
  world.act(person, 4, { moveY: -1 });
  expect(person.state).toBe('ground');
});

test('tires in the water, and drowns with its health untouched', () => {
  const world = beach();
  const person = swimmer(world);
  world.act(person, 10);
  expect(person.stamina).toBeCloseTo(60, 0);
  world.act(person, 5, { moveY: 1 });
  expect(person.stamina).toBeCloseTo(25, 0);
  world.act(person, 7);
  expect(person).toMatchObject({ state: 'drown', alive: false, diedOn: 'water', health: 100 });
  expect(world.died).toEqual([person]);
  expect(person.hitTop).toBe(Number.NEGATIVE_INFINITY);
  world.act(person, 3);
  expect(person.state).toBe('dead');
  expect(world.died).toHaveLength(1);
});

test('a jump into deep water is a swim', () => {
  const world = beach();
  const person = world.person(0, -20);
  person.pos.y = 5;
  person.setState('air');
  expect(world.act(person, 2).state).toBe('swim');
});

test('health comes back after a while without hits, where the mode lets it', () => {
  const world = beach();
  const person = world.person(0, 10, 3);
  person.health = 40;
  expect(world.act(person, 5.9).health).toBe(40);
  expect(world.act(person, 1.1).health).toBeCloseTo(46, 0);
  world.mode = { regenAbove: 0.5 };
  person.health = 40;
  expect(world.act(person, 1).health).toBe(40);
});
