// The edges of maps that the sea surrounds.
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { npcServices } from '../npcs/testing/streetFight.ts';

/** Level land, `width` by `depth` metres. */
function island(width: number, depth: number, height: number) {
  const samples = [width / 2 + 1, depth / 2 + 1] as const;
  return {
    ocean: true,
    spawn: [0, height, 0] as const,
    bounds: { minX: -width / 2, maxX: width / 2, minZ: -depth / 2, maxZ: depth / 2 },
    terrain: {
      width: samples[0],
      depth: samples[1],
      cell: 2,
      origin: [-width / 2, 0, -depth / 2] as const,
      heights: new Array<number>(samples[0] * samples[1]).fill(height),
    },
  };
}

test.each([
  ['small', island(40, 40, 2)],
  ['oblong', island(120, 24, 2)],
  ['high', island(40, 40, 6)],
  ['flooded', island(40, 40, -0.4)],
])('who walks off a %s map swims, and climbs back', async (_, mapData) => {
  const { world, player, step } = await createTestWorld({ mapData });
  const { maxX, maxZ } = mapData.bounds;
  for (const [x, z] of [
    [1, 0],
    [0, 1],
    [-1, 0],
    [1, -1],
  ] as const) {
    player.placeOnGround(new V(x * maxX, world.map.heightAt(x * maxX, z * maxZ), z * maxZ));
    player.yaw = Math.atan2(-x, -z);
    player.input.moveY = 1;
    step(5);
    expect([player.state, player.pos.y < 1]).toEqual(['swim', true]);
    player.yaw += Math.PI;
    step(8);
    expect([player.state, player.pos.y]).toEqual(['ground', expect.closeTo(mapData.spawn[1])]);
  }
});

test('what is dropped or driven over the edge comes to rest on the slope and on the seabed', async () => {
  const { world, player, step } = await createTestWorld({ mapData: island(40, 40, 2) });
  const tank = world.addVehicle('tank', player.team, 0, new V(10, 2, 0), Math.PI / 2) as Vehicle;
  const driver = world.addCharacter({ team: player.team, shirt: 0 });
  tank.enter(driver);
  driver.input.moveY = 1;
  player.placeOnGround(new V(22, 0.8, 8));
  const pile = world.pickups.drop(player, [makeItem('daypack')]);
  step(8);
  expect(Math.abs(pile.local.y - world.map.heightAt(pile.local.x, pile.local.z))).toBeLessThan(0.2);
  expect([tank.pos.x > 40, tank.pos.y]).toEqual([true, expect.closeTo(-8, 0)]);
});

test.each([3, 12])('an NPC hunts on, from %i m off the map and for whom it finds there', async (away) => {
  const { world, player, step } = await createTestWorld({ mapData: island(64, 64, 2) });
  world.removeCharacter(player);
  world.factions.begin({ red: { relations: { blue: 'hostile' } }, blue: {} });
  const npc = npcServices(world);
  const brain = { profile: { huntRadius: 60 }, targeting: () => null };
  const hunter = npc.spawn({ role: 'hostile', team: 'red', at: new V(0, 2, 0), brain });
  const prey = world.addCharacter({ team: 'blue', shirt: 0 });
  const offMap = new V(32 + away, world.map.heightAt(32 + away, 0), 0);
  prey.placeOnGround(offMap);
  step(10);
  expect(hunter.pos.x).toBeGreaterThan(20);
  prey.placeOnGround(new V(10, 2, 0));
  hunter.placeOnGround(offMap);
  step(10);
  expect(hunter.pos.x).toBeLessThan(25);
});
