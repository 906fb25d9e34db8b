import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { createSandbox } from '#testing/sandbox/intentPlayer.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';
import { entrySpot } from './placement.ts';

test('wheels that are placed behind each other stand on the ground, not on the one in front', async () => {
  const { me } = await createSandbox();
  me.select('object:fixtures.wheel');
  for (const z of [-3.4, -4.6, -5.8]) me.clickAt([0, 0, z]);
  me.wait(0.5);
  const heights = me.survey().objects.map(({ position }) => position[1]);
  expect(heights).toEqual([0.36, 0.36, 0.36].map((height) => expect.closeTo(height, 1)));
});

test.each(['loose', 'frozen'])(
  'a crate that is aimed at the front of %s ones stands on top of them',
  async (state) => {
    const { me } = await createSandbox();
    for (const y of [0, 0.4, 1.3, 0.4]) {
      me.select('prop:crate');
      me.clickAt([0, y, y ? -4.55 : -5]);
      me.wait(1);
      me.choose('freeze');
      if (state === 'frozen') me.clickAt(me.survey().props.at(-1) ?? [0, 0, 0]);
    }
    const expected = [0.45, 1.35, 2.25, 3.15].map((y) => [0, y, -5].map((n) => expect.closeTo(n, 1)));
    expect(me.survey().props).toEqual(expected);
  },
);

test('a crate is refused on a car or below a low ceiling, instead of standing behind what is aimed at', async () => {
  const { world, me } = await createSandbox();
  const floor = world.objectDefinitions.get('fixtures.floor');
  world.objects.create(floor, { position: [0, 1.5, -5] });
  world.addVehicle('zembrick-vehicles.car', 'neutral', 1, new V(12, 0, -5));
  me.select('prop:crate');
  me.clickAt([0, 0, -5]);
  me.wait(1);
  expect(me.clickAt([0, 0.4, -4.55])).toBe('Not enough room below the ceiling');
  me.standAt(12, 4);
  expect(me.clickAt([12, 1.2, -5])).toBe('Too close to a vehicle');
});

test('a wheel that rolls away comes to rest', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.wheel');
  me.clickAt([0, 0, -5]);
  me.wait(0.5);
  const [wheel] = world.objects.records.values();
  wheel?.body?.setLinvel({ x: 0, y: 0, z: -3 }, true);
  me.wait(20);
  expect(wheel?.position[2]).toBeLessThan(-7);
  expect(wheel?.body?.isSleeping()).toBe(true);
});

test('a panel that has slipped through the ground comes back onto it, but not one beside the map', async () => {
  const { world, me } = await createSandbox();
  const panel = world.objectDefinitions.get('fixtures.panel');
  const [slipped, beside] = [0, world.bounds.maxX + 20].map((x) =>
    world.objects.create(panel, { position: [x, -0.5, -5], rotation: [0.2, 0, 0] }),
  );
  me.wait(1);
  expect(slipped && world.objects.inspect(slipped).position[1]).toBeCloseTo(0.03, 1);
  expect(beside && world.objects.inspect(beside).position[1]).toBeLessThan(-3);
});

test('panels that have slipped through a slope come back onto it once', async () => {
  const { terrain } = newMap({ size: 128 }).data;
  const heights = terrain.heights.map((_, n) => 6 * Math.floor(n / terrain.width));
  const { world, me } = await createSandbox({ mapData: { terrain: { ...terrain, heights } } });
  const { map, objects, objectDefinitions } = world;
  const panels = [-30, -20, -10, 10, 20, 30].map((x) =>
    objects.create(objectDefinitions.get('fixtures.panel-large'), {
      position: [x, map.heightAt(x, 0) - 0.5, 0],
      rotation: [0, x, 0],
    }),
  );
  me.wait(0.5);
  for (let n = 0; n < 120; n++) {
    me.wait();
    for (const panel of panels) {
      const [x, y, z] = objects.inspect(panel).position;
      expect(y).toBeGreaterThan(map.heightAt(x, z));
    }
  }
});

test('a cart whose wheel has slipped through the ground is not flung away', async () => {
  const { world, me } = await createSandbox();
  const { objects, objectDefinitions } = world;
  const deck = objects.create(objectDefinitions.get('fixtures.panel-large'), { position: [0, 0.4, -8] });
  for (const [x, y, z] of [
    [1, -0.4, -7],
    [-1, 0.4, -7],
    [1, 0.4, -9],
    [-1, 0.4, -9],
  ] as const) {
    const wheel = objects.create(objectDefinitions.get('fixtures.wheel'), { position: [x, y, z] });
    objects.joint(deck, wheel, { type: 'hinge', axis: [1, 0, 0] });
  }
  me.wait(1);
  const [x, y, z] = objects.inspect(deck).position;
  expect(Math.hypot(x, y, z + 8)).toBeLessThan(0.5);
});

test('what is placed on a ramp stands on it, but not in a wall', async () => {
  const { world, me } = await createSandbox();
  const ramp = world.objectDefinitions.get('fixtures.ramp');
  const [width, height] = ramp.size;
  for (const x of [-width, 0, width]) {
    world.objects.create(ramp, { position: [x, height / 2, -5], rotation: [0, Math.PI, 0] });
  }
  for (const id of ['object:fixtures.table', 'object:fixtures.fuel-drum', 'prop:barrel', 'prop:pallet']) {
    me.select(id);
    me.clickAt([0, height / 2, -5]);
    me.wait(3);
    const placed = world.physics?.rw.bodies.getAll().filter((body) => body.isDynamic()) ?? [];
    const slopes = placed.map((body) => {
      const { x, y, z, w } = body.rotation();
      return new V(0, 1, 0).angleTo(new V(0, 1, 0).applyQuaternion(new Quaternion(x, y, z, w)));
    });
    expect(slopes, id).toEqual([expect.closeTo(Math.atan(1 / 3), 1)]);
    me.command('free.undo');
  }
  const wall = world.objectDefinitions.get('fixtures.wall-low');
  world.objects.create(wall, { position: [0, height, -5.3] });
  expect(me.clickAt([0, height / 2, -5])).toBe('Too close to a wall');
});

test('a lamp stays on a garden wall whose top is aimed at', async () => {
  const { world, me } = await createSandbox();
  const wall = world.objectDefinitions.get('fixtures.wall-low');
  const [, height] = wall.size;
  world.objects.create(wall, { position: [0, height / 2, -4] });
  me.select('object:fixtures.lamp-table');
  me.clickAt([0, height, -4]);
  me.wait(2);
  const lamp = world.objects.inspect(world.objects.all().at(-1)!);
  const middle = [0, height + lamp.definition.size[1] / 2, -4];
  expect(lamp.position).toEqual(middle.map((metres) => expect.closeTo(metres, 1)));
});

test('a crate that is aimed at a frozen board stands there on its slope', async () => {
  const { world, me } = await createSandbox();
  const { objects, objectDefinitions } = world;
  const board = objectDefinitions.get('fixtures.panel-large');
  objects.freeze(objects.create(board, { position: [0, 0.9, -5], rotation: [0.6, Math.PI / 2, 0] }));
  me.select('prop:crate');
  me.clickAt([0, 0.9, -5]);
  const [[x, y, z] = []] = me.survey().props;
  expect([x, y, z]).toEqual([0, 1.35, -4.7].map((metres) => expect.closeTo(metres, 0)));
});

test('what is placed on a deck lies on it, not under the hull', async () => {
  const { world, me } = await createSandbox();
  const boat = world.addVehicle('zembrick-vehicles.motorboat', 'neutral', 1, new V(0, 0, -5)) as Boat;
  me.wait(1);
  const deck = boat.toWorld(new V(0, boat.type.deckY, 0), new V());
  me.aim(deck.toArray());
  const { base } = entrySpot(world, me.body(), spawnRegistry.get('prop:crate') as SpawnEntry);
  expect(base.distanceTo(deck)).toBeLessThan(0.3);
});
