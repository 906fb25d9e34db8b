import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { createTestWorld } from '#testing/testWorld.ts';

/** A wall of 10 cm, stairs of 10 steps, a roof 3 m high, and a steep ramp. */
const { objects } = new Course()
  .at(0, -20)
  .add('block', [0, 0, 0], [6, 3, 0.1])
  .at(20, -20)
  .stairs(0.18, 0.3, 10)
  .at(-20, -20)
  .slab(3)
  .at(-40, -20)
  .ramp(28, 8)
  .at(0, 20)
  .add('block', [0, 0, 0], [1, 1, 1], { properties: { walkable: false } })
  .at(10, 20)
  .add('block', [0, 0, 0], [1, 0.6, 1], { properties: { walkable: false } });

const SEA = {
  ocean: true,
  terrain: { ...newMap({ size: 128 }).data.terrain, heights: Array(17 * 17).fill(-8) },
};

const TO_NORTH = 0;
const TO_SOUTH = Math.PI;

test.each<[string, Vector3Tuple, number, ('crouch' | 'prone')?]>([
  ['on open ground', [0, 0, 0], TO_NORTH],
  ['on open ground, lying', [0, 0, 0], TO_NORTH, 'prone'],
  ['before a thin wall', [0, 0, -19.5], TO_NORTH],
  ['behind a thin wall, crouching', [0, 0, -20.5], TO_SOUTH, 'crouch'],
  ['before a thin wall, lying', [0, 0, -19.5], TO_NORTH, 'prone'],
  ['down the stairs', [20, 0.9, -21.6], TO_NORTH],
  ['at the edge of a roof', [-20, 3, -22.2], TO_NORTH],
  ['down a ramp', [-40, 2.1, -24], TO_NORTH],
  ["at the map's edge", [0, 0, -63.6], TO_NORTH],
  ['before a crate', [0, 0, 21.2], TO_NORTH],
  ['behind a crate, lying', [0, 0, 18.8], TO_SOUTH, 'prone'],
  ['before a low crate', [10, 0, 20.9], TO_NORTH],
  ['on a crate', [0, 1, 20], TO_NORTH],
  ['at the edge of a crate', [0, 1, 19.6], TO_NORTH],
])('what is dropped %s can be taken back from the same place', async (_, feet, yaw, posture) => {
  const { world, player, step } = await createTestWorld({ mapData: { objects } });
  player.placeOnGround(new V(...feet));
  player.yaw = yaw;
  if (posture) player.input[posture] = true;
  step(1);
  const pile = world.pickups.drop(player, [makeItem('daypack')]);
  step(4);
  expect(world.pickups.nearest(player)).toBe(pile);
  expect(world.lineOfSight(player.eyeWorld(new V()), pile.local)).toBe(true);
});

test('what is dropped in a vehicle lands beside it', async () => {
  const { world, player, step } = await createTestWorld();
  const tank = world.addVehicle('tank', player.team, 0, new V(0, 0, -20)) as Vehicle;
  tank.enter(player);
  const pile = world.pickups.drop(player, [makeItem('daypack')]);
  step(3);
  tank.exit(player);
  expect(world.pickups.nearest(player)).toBe(pile);
});

test('what is dropped in a rowboat lies on its deck, and stays there while the boat turns', async () => {
  const { world, player, step } = await createTestWorld({ mapData: SEA });
  const boat = world.addBoat('rowboat', { wood: 1, trim: 2 }, 0, 0);
  player.board(boat, new V(0, boat.type.deckY, 0));
  const pile = world.pickups.drop(player, [makeItem('rifle')]);
  step(2);
  const place = new V();
  for (let n = 0; n < 300; n++) {
    boat.drive(1, 1);
    step();
    boat.toLocal(pile.local, place);
    expect(place.y - boat.type.deckY).toBeLessThan(0.5);
    expect(Math.abs(place.x)).toBeLessThan(1);
  }
  expect(boat.speed).toBeGreaterThan(3);
});

test("what is dropped in a boat under way beyond the map's edge stays in reach", async () => {
  const { world, player, step } = await createTestWorld({ mapData: SEA });
  const boat = world.addBoat('rowboat', { wood: 1, trim: 2 }, 0, 80);
  const sail = (): void => {
    for (let n = 0; n < 180; n++) {
      boat.drive(1, 0);
      step();
    }
  };
  sail();
  player.board(boat, new V(0, boat.type.deckY, 1));
  const pile = world.pickups.drop(player, [makeItem('rifle')]);
  sail();
  expect(world.pickups.nearest(player)).toBe(pile);
});

test.each([
  ['from an aircraft', true, true],
  ['from an aircraft', true, false],
  ['by a swimmer', false, false],
])('what is dropped %s over the sea floats, also if physics runs: %s', async (_, flies, hasPhysics) => {
  const { world, player, step } = await createTestWorld({ mapData: SEA });
  if (!hasPhysics) world.physics = undefined;
  if (flies) (world.addVehicle('heli', player.team, 0, new V(0, 40, -20)) as Vehicle).enter(player);
  step(1);
  const pile = world.pickups.drop(player, [makeItem('daypack')]);
  step(4);
  const { x, y, z } = pile.local;
  expect(Math.abs(y - world.waveHeight(x, z))).toBeLessThan(1);
});

test.each(['daypack', 'rifle'])('a %s that a swimmer drops floats within reach', async (id) => {
  const { world, player, step } = await createTestWorld({ mapData: SEA });
  step(1);
  const pile = world.pickups.drop(player, [makeItem(id)]);
  step(20);
  expect([player.state, world.pickups.nearest(player)]).toEqual(['swim', pile]);
});
