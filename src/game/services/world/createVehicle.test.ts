import { expect, test } from 'vitest';
import type { GameMode } from '#game/modes/gameMode.ts';
import { createTestWorld } from '#testing/testWorld.ts';

async function setUp() {
  const test = await createTestWorld();
  return { ...test, game: (test.world.mode as GameMode).game };
}

test('a mode creates stock and package vehicles, and chooses their control laws', async () => {
  const { game, step } = await setUp();
  const { vehicles, controls } = game;
  expect(vehicles.list()).toEqual(expect.arrayContaining(['tank', 'rowboat', 'brisco-truck.truck']));
  await vehicles.ready('brisco-truck.truck');
  const at = { x: 10, y: 0, z: 10 };
  const truck = vehicles.create('brisco-truck.truck', { team: 'red', at, heading: 1, controller: 'car' });
  step(0.5);
  expect(vehicles.inspect(truck)).toMatchObject({ kind: 'car', team: 'red', heading: expect.closeTo(1, 1) });
  expect(controls.vehicles.inspect(truck)).toMatchObject({ id: 'car', kind: 'car' });
  expect(() => controls.vehicles.assign(truck, 'heli')).toThrow('Vehicle controller does not support car');
  expect(controls.vehicles.get(truck)).toBe('car');
});

test.each([
  ['sledge', {}, 'Unknown vehicle type: sledge'],
  ['tank', { color: 0x1000000 }, 'Vehicle needs a team'],
  ['tank', { heading: Infinity }, 'Vehicle needs a team'],
  ['tank', { team: '' }, 'Vehicle needs a team'],
  ['tank', { controller: 'heli' }, 'Vehicle controller does not support tank'],
])('%s with %j is refused, and nothing is created', async (type, options, message) => {
  const { game } = await setUp();
  expect(() => game.vehicles.create(type, options)).toThrow(message);
  expect(game.vehicles.all()).toEqual([]);
});
