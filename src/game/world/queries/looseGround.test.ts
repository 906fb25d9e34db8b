import { expect, test } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import { createTestWorld } from '#testing/testWorld.ts';

test('whoever lands on a loose thing, or its edge, stands on it as long as it is there, and leaves it in place', async () => {
  const { world, step } = await createTestWorld();
  const physics = world.physics as Physics;
  const at = new V(0, 0, -5);
  const drop = (name: string, body: RigidBody, top: number, width: number, remove: () => void): void => {
    for (const aside of [0, width / 2 + 0.05]) {
      const person = world.addCharacter({ team: 'neutral', shirt: 0 });
      person.pos.copy(at).add(new V(aside, 3, 0));
      person.setState('air');
      step(1);
      body.wakeUp();
      step(1);
      expect(person.pos.y, name).toBeCloseTo(top, 2);
      expect(flatDistance(at, body.translation()), name).toBeLessThan(0.01);
      if (aside > 0) remove();
      step(1);
      expect(person.pos.y, name).toBeCloseTo(aside > 0 ? 0 : top, 2);
      world.removeCharacter(person);
    }
  };
  for (const [type, top, width] of [
    ['crate', 0.9, 0.9],
    ['pallet', 0.15, 1.2],
    ['bin', 1, 0.6],
    ['barrel', 0.95, 0.45],
    ['tire', 0.26, 0.5],
  ] as const) {
    const prop = physics.addProp(type, at);
    drop(type, prop.body, top, width, () => physics.removeProp(prop));
  }
  const table = world.objectDefinitions.get('fixtures.table');
  const [width, height] = table.size;
  const handle = world.objects.create(table, { position: [at.x, height / 2, at.z] });
  const { body } = world.objects.require(handle);
  drop('table', body as RigidBody, height, width, () => world.objects.remove(handle));
});

test('what is lifted takes people up to a ceiling, but neither into it nor to its edge', async () => {
  const ceiling: MapObject = {
    id: 'ceiling',
    type: 'block',
    position: [0, 3.6, -5],
    size: [8, 0.2, 8],
    yaw: 0,
    color: 0,
    properties: { walkable: true },
  };
  const { bounds, terrain } = newMap({ size: 256 }).data;
  const { world, step } = await createTestWorld({ mapData: { bounds, terrain, objects: [ceiling] } });
  const { body } = (world.physics as Physics).addProp('crate', new V(0, 0, -5));
  const person = world.addCharacter({ team: 'neutral', shirt: 0 });
  person.pos.set(0, 1, -5);
  person.setState('air');
  step(1);
  let highest = 0;
  for (let n = 0; n < 90; n++) {
    body.setTranslation({ x: 0, y: 0.45 + n / 50, z: -5 }, true);
    step();
    highest = Math.max(highest, person.pos.y);
  }
  expect(highest).toBeGreaterThan(1.2);
  expect(highest + person.bodyHeight).toBeLessThan(3.5);
  expect(person.pos.toArray()).toEqual([0, 0, -5]);
});

test('whoever crouches at the edge of a frozen table can get up', async () => {
  const { world, player, step } = await createTestWorld();
  const table = world.objectDefinitions.get('fixtures.table');
  const [, height, depth] = table.size;
  world.objects.freeze(world.objects.create(table, { position: [0, height / 2, 0] }));
  player.placeOnGround({ x: 0, y: 0, z: depth / 2 + player.radius / 2 });
  player.input = { ...player.input, crouch: true };
  step(1);
  expect([player.crouch, player.pos.y]).toEqual([1, 0]);
  player.input = { ...player.input, crouch: false };
  step(1);
  expect([player.crouch, player.pos.y]).toEqual([0, 0]);
});

test.each([
  ['fixtures.board', 25, 0.2],
  ['fixtures.beam', 40, 0],
  ['fixtures.panel-large', 48, 0.6],
])('people walk up a frozen %s at %d°, stand on it, and do not pass below it', async (id, degrees, aside) => {
  const { world, step } = await createTestWorld();
  const ramp = world.objectDefinitions.get(id);
  const slope = (degrees * Math.PI) / 180;
  const height = ramp.size[0] * Math.sin(slope);
  const rotation = [slope, Math.PI / 2, 0] as const;
  world.objects.freeze(world.objects.create(ramp, { position: [0, height / 2, -5], rotation }));
  const walkTo = (x: number, z: number, yaw: number, seconds: number): V => {
    const person = world.addCharacter({ team: 'neutral', shirt: 0 });
    person.yaw = yaw;
    person.placeOnGround({ x, y: 0, z });
    person.input = { ...person.input, moveY: 1 };
    step(seconds);
    person.input = { ...person.input, moveY: 0 };
    const { x: endX, z: endZ } = person.pos;
    step(1);
    expect([person.pos.x, person.pos.z]).toEqual([expect.closeTo(endX), expect.closeTo(endZ)]);
    return person.pos;
  };
  const { y, z } = walkTo(aside, -2.5, 0, 0.8);
  const top = (height + ramp.size[1] / Math.cos(slope)) / 2;
  expect(Math.abs(top + (-5 - z) * Math.tan(slope) - y)).toBeLessThan(0.15);
  expect(y).toBeGreaterThan(0.3);
  // From the side, where it is at the height of the chest.
  const atChest = -5 - (1.2 - height / 2) / Math.tan(slope);
  expect(walkTo(3, atChest, Math.PI / 2, 2).x).toBeGreaterThan(ramp.size[2] / 2);
});
