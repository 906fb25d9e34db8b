/*
 * Checks the kit in a running test world: people and a tank move over its pieces, and rays probe
 * where they are solid. `enter` builds a new world from the pieces given, so no test sees
 * another's changes. Most tests use the shared HOUSE, while those on the ramp place just that, as
 * a map piece or as an object.
 */
import { expect, test } from 'vitest';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { HOUSE, mapPieces, type PlacedPiece } from '#testing/pieceHouse.ts';
import { walkTo } from '#testing/routeWalker.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';

async function enter(pieces: readonly PlacedPiece[]): Promise<TestGame> {
  const game = await createTestWorld({ mapData: { objects: mapPieces(pieces), spawn: [3, 0, 12] } });
  game.world.controllers = [];
  return game;
}

test.each<[string, Vector3Tuple]>([
  ['through the doorway', [1.5, 0.2, 2]],
  ['up the stairs to the upper floor', [3, 3.2, 2.5]],
  ['up the ramp', [9, 1.4, 1]],
])('people walk %s', async (_, goal) => {
  const game = await enter(HOUSE);
  expect(walkTo(game, new V(...goal))).toBeUndefined();
});

test('people climb the stairs beside the edge of the upper floor', async () => {
  const { player, step } = await enter(HOUSE);
  player.input.moveY = 1;
  // The player is put back at the foot of the stairs for each x, with the forward input still
  // held.
  for (const x of [-0.4, -0.25, -0.1]) {
    player.placeOnGround(new V(x, 0.2, 3.6));
    step(2);
    expect(player.pos.y).toBeGreaterThan(2.5);
  }
});

test('shots pass the windows and the doorway, and no wall', async () => {
  const { world } = await enter(HOUSE);
  const hit = (from: Vector3Tuple, to: Vector3Tuple) => {
    const direction = new V(...to).sub(new V(...from));
    // The ray ends at `to`, so nothing behind that point counts. The clone keeps `direction` at
    // full length for length().
    return world.rayStatic(new V(...from), direction.clone().normalize(), direction.length()) !== undefined;
  };
  // A window opens from 0.9 to 2.2 above the wall's base. On a floor of 0.2 that is 1.1 to 2.4, so
  // 1.7 passes and 0.8 hits the sill.
  expect({
    window: hit([0, 1.7, 8], [0, 1.7, 3]),
    sill: hit([0, 0.8, 8], [0, 0.8, 3]),
    doorway: hit([3, 1.7, 8], [3, 1.7, 3]),
    lintel: hit([3, 2.6, 8], [3, 2.6, 3]),
    wall: hit([0, 1.7, -4], [0, 1.7, 0]),
    roof: hit([1, 9, 3], [1, 5, 3]),
    attic: hit([-1, 6.3, 1.5], [4, 6.3, 1.5]),
  }).toEqual({
    window: false,
    sill: true,
    doorway: false,
    lintel: true,
    wall: true,
    roof: true,
    attic: false,
  });
});

test('the ground of a ramp in Free Mode is where its slope is drawn', async () => {
  const { world } = await enter([]);
  const definition = world.objectDefinitions.get('fixtures.ramp');
  const [, rise, run] = definition.size;
  world.objects.create(definition, { position: [0, rise / 2, 0] });
  for (let z = 0.05; z < run; z += 0.1) {
    // `z` counts from the low edge, while the ramp is centred on 0, hence the shift by half the
    // run.
    const height = world.groundHeight(0, z - run / 2, 2);
    expect(Math.abs(height - (rise * z) / run), `${z} m up the slope`).toBeLessThan(0.03);
  }
});

test.each(['in a map', 'as an object'])('a tank drives over the ramp %s', async (place) => {
  const isObject = place === 'as an object';
  const { world, player, step } = await enter(isObject ? [] : [['ramp', [0, 0, 0], 2]]);
  if (isObject) {
    const definition = world.objectDefinitions.get('fixtures.ramp');
    world.objects.create(definition, { position: [0, definition.size[1] / 2, 0] });
  }
  const tank = world.addVehicle('tank', player.team, 0, new V(0, 0.1, -10), 0) as Vehicle;
  tank.enter(player);
  player.input.moveY = 1;
  let top = 0;
  for (let tenth = 0; tenth < 80 && tank.pos.z < 6; tenth++) {
    step(0.1);
    // The highest point is kept on the way, as the tank may be down again when the loop ends.
    // Without it, a tank that never climbed could pass.
    top = Math.max(top, tank.pos.y);
  }
  expect(tank.pos.z).toBeGreaterThan(6);
  expect(top).toBeGreaterThan(1);
});
