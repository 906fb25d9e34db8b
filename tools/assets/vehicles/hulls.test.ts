import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { createTestWorld } from '#testing/testWorld.ts';

const TYPES = ['zembrick-vehicles.pickup-red', 'brisco-truck.truck'];

async function park(type: string) {
  const { world, player, step } = await createTestWorld();
  const vehicle = world.addVehicle(type, player.team, 0, new V(0, 0, -40)) as Vehicle;
  step(1);
  return { world, player, step, vehicle };
}

test.each(TYPES)('a crate lies in the bed of a %s, also at full throttle and in a bend', async (type) => {
  const { world, player, step, vehicle } = await park(type);
  const crate = world.physics?.addProp('crate', vehicle.toWorld(new V(0, 1.2, -1.3), new V()));
  const place = (): V => vehicle.toLocal(new V().copy(crate?.body.translation() ?? player.pos), new V());
  step(1);
  const { y } = place();
  expect(y, 'half its height above the floor').toBeCloseTo(1.1 + 0.45, 1);
  vehicle.enter(player);
  player.input.moveY = 1;
  step(2.5);
  player.input.moveX = 1;
  step(3);
  expect(vehicle.speed()).toBeGreaterThan(15);
  expect(place().distanceTo(new V(0, y, -1.3))).toBeLessThan(0.8);
});

test('a crate and a dropped gun lie on the deck of a motorboat, also at full throttle', async () => {
  const { terrain } = newMap({ size: 128 }).data;
  const mapData = { ocean: true, terrain: { ...terrain, heights: terrain.heights.map(() => -8) } };
  const { world, player, step } = await createTestWorld({ mapData });
  const boat = world.addVehicle('zembrick-vehicles.motorboat', player.team, 0, new V(0, 0, -55)) as Boat;
  const crate = world.physics?.addProp('crate', boat.toWorld(new V(0, 1, 0), new V()));
  const place = (): V => boat.toLocal(new V().copy(crate?.body.translation() ?? player.pos), new V());
  const sail = (): void => {
    for (let n = 0; n < 300; n++) {
      boat.drive(1, 0);
      step();
      expect(Math.abs(place().y - boat.type.deckY - 0.45), 'half its height above the deck').toBeLessThan(
        0.1,
      );
    }
  };
  step(2);
  sail();
  expect(boat.speed).toBeGreaterThan(15);
  player.board(boat, new V(0, boat.type.deckY, 1));
  const dropped = world.pickups.drop(player, world.pickups.bundle('glock'));
  sail();
  expect(world.pickups.inReach(player), 'no water pushes it astern').toEqual([dropped]);

  const moored = world.addBoat('rowboat', { wood: 0, trim: 0 }, 0, -55);
  const { local } = world.pickups.spawnItems(dropped.items, moored.toWorld(new V(0, 0.6, 4.3), new V()), {
    vel: new V(),
  });
  step(5);
  expect(Math.abs(local.y - world.waveHeight(local.x, local.z)), 'floats at the bow').toBeLessThan(0.1);
});

/** Each puts a load at a point, and returns where it is drawn. */
const LOADS: Record<string, (world: World, at: V) => () => V> = {
  'a prop': ({ physics }, at) => {
    const array = new Float32Array(16);
    Object.assign(physics?.meshFor('crate') ?? {}, { instanceMatrix: { array } });
    physics?.addProp('crate', at);
    return () => new V().fromArray(array, 12);
  },
  'a corpse': (world, at) => {
    const character = world.addCharacter({ team: '', shirt: 0 });
    character.pos.copy(at);
    character.die();
    const body = world.corpses.all().at(-1)?.body;
    return () => new V(...(body?.snapshot().pelvis ?? []));
  },
  'an object': ({ objects, objectDefinitions }, { x, y, z }) => {
    const handle = objects.create(objectDefinitions.get('engine.crate'), { position: [x, y + 0.5, z] });
    const { node } = objects.require(handle);
    return () => new V().copy(node?.position ?? new V());
  },
};

test.each(Object.entries(LOADS))('%s is drawn in the bed at any frame rate', async (_kind, load) => {
  const { world, player, step, vehicle } = await park('zembrick-vehicles.pickup');
  const drawn = load(world, vehicle.toWorld(new V(0, 1.2, -1.3), new V()));
  step(1);
  vehicle.enter(player);
  player.input.moveY = 1;
  step(4);
  const places = Array.from({ length: 30 }, () => {
    world.simulate(1 / 75);
    return vehicle.toLocal(drawn(), new V()).z;
  });
  expect(Math.abs((places[0] ?? 0) + 1.7), 'in the bed, or over its tailgate').toBeLessThan(1.2);
  expect(Math.max(...places) - Math.min(...places)).toBeLessThan(0.05);
});

test.each([
  ['passes over the bonnet', 'car', new V(5, 1.4, 1.6), false],
  ['hits the turret', 'apc', new V(5, 2.3, -0.6), true],
  ['hits the turret', 'tank', new V(5, 2.3, -0.5), true],
])('a shot %s of the %s', async (_where, type, from, hits) => {
  const { world, player, vehicle } = await park(`zembrick-vehicles.${type}`);
  const direction = vehicle
    .toWorld(new V(-1, 0, 0), new V())
    .sub(vehicle.pos)
    .normalize();
  const shot = world.hitscan(vehicle.toWorld(from, new V()), direction, 10, player);
  expect(shot.vehicle === vehicle).toBe(hits);
});

test.each(TYPES)('whoever jumps at a %s is stopped, or run over', async (type) => {
  const { world, player, step, vehicle } = await park(type);
  for (const z of [-2, -1.3, 0, 1, 2]) {
    player.placeOnGround(vehicle.toWorld(new V(4, 0, z), new V()));
    player.yaw = Math.PI / 2;
    player.input.moveY = 1;
    for (let n = 0; n < 90; n++) {
      player.jump();
      step();
      expect(player.pos.x, 'beside the chassis, without shaking').toBeGreaterThan(1.44);
    }
  }
  vehicle.enter(player);
  step(0.1);
  const victim = world.addCharacter({ team: 'other', shirt: 0 });
  victim.placeOnGround(vehicle.toWorld(new V(0, 0, 7), new V()));
  victim.jump();
  vehicle.physicsBody?.setLinvel(new V(0, 0, 20), true);
  step(0.5);
  expect(victim.alive).toBe(false);
});
