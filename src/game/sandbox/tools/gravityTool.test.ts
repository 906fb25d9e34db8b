import { expect, test } from 'vitest';
import { PROPS } from '#content/stock/props.ts';
import { V, type Vector3Like, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import { createJoint } from '#simulation/objects/physics/joints.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { createSandbox, intentPlayer } from '#testing/sandbox/intentPlayer.ts';
import type { TestWorldOptions } from '#testing/testWorld.ts';
import { poseOf } from '../construction/target.ts';

/** The player can lift props that stand ahead of them to eye level. */
async function setUp(options?: TestWorldOptions) {
  const { game, world, me } = await createSandbox(options);
  const { physics } = world;
  if (!physics) throw new Error('No physics');
  me.choose('grab');
  function lift(type = 'crate', z = -5) {
    const prop = physics?.addProp(type, new V(0, 0, z));
    if (!prop) throw new Error('No prop');
    me.wait(0.5);
    const start = poseOf(prop);
    me.clickAt(start.position.toArray());
    me.submit({ yaw: 0, pitch: 0 }, 2);
    return { prop, body: prop.body, start };
  }
  return { game, world, physics, me, lift };
}

const lengthOf = (vector: Vector3Like): number => new V().copy(vector).length();

test('every stock prop turns to the wanted orientation and settles without spinning up', async () => {
  const { me, lift, physics } = await setUp();
  for (const type of Object.keys(PROPS)) {
    const { prop, body } = lift(type);
    me.rotate(120, 80);
    let fastest = 0;
    for (let step = 0; step < 360; step++) {
      me.wait(1 / 60);
      fastest = Math.max(fastest, lengthOf(body.angvel()));
    }
    const { rotation, position, size } = me.status().construction?.heldPreview ?? {};
    if (type === 'pallet') expect(size).toEqual(PROPS.pallet.size);
    expect(fastest, type).toBeLessThan(4);
    expect(lengthOf(body.angvel()), type).toBeLessThan(0.05);
    expect(poseOf(prop).rotation.angleTo(new Quaternion(...(rotation ?? []))), type).toBeLessThan(0.05);
    expect(poseOf(prop).position.distanceTo(new V(...(position ?? []))), type).toBeLessThan(0.05);
    physics.removeProp(prop);
    me.wait(0.1);
    expect(me.status().held).toBeUndefined();
  }
});

test('a beam turns to the wanted orientation without swinging', async () => {
  const { world, me } = await setUp();
  me.select('object:fixtures.beam');
  me.clickAt([0, 0, -5]);
  me.wait(0.5);
  const body = world.objects.records.values().next().value?.body;
  me.choose('grab');
  me.clickAt(poseOf({ body }).position.toArray());
  me.submit({ yaw: 0, pitch: 0.3 }, 2);
  me.rotate(150, 80);
  me.wait(4);
  const { rotation } = me.status().construction?.heldPreview ?? {};
  expect(body && lengthOf(body.angvel())).toBeLessThan(0.05);
  expect(poseOf({ body }).rotation.angleTo(new Quaternion(...(rotation ?? [])))).toBeLessThan(0.05);
});

test('a floor lamp stays upright when the place on the floor is aimed at', async () => {
  const { world, me } = await setUp();
  me.select('object:fixtures.lamp-floor');
  me.clickAt([0, 0, -3]);
  me.wait(0.5);
  me.choose('grab');
  me.clickAt([0, 0.3, -3]);
  me.aim([2, 0, -3]);
  me.wait(1.5);
  me.click();
  me.wait(1.5);
  const { body } = world.objects.records.values().next().value ?? {};
  const up = new V(0, 1, 0).applyQuaternion(poseOf({ body }).rotation);
  expect(body?.translation().x).toBeGreaterThan(1);
  expect(up.y).toBeCloseTo(1);
});

test('what is lifted to the ceiling comes down again', async () => {
  const { world, me, lift } = await setUp();
  world.objects.create(world.objectDefinitions.get('fixtures.floor'), { position: [0, 2.9, -5] });
  const { body } = lift();
  me.aim([0, 2.9, -5]);
  me.wait(1.5);
  expect(body.translation().y).toBeGreaterThan(2);
  me.aim([0, 0.5, -5]);
  me.wait(1.5);
  expect(body.translation().y).toBeLessThan(1);
});

test('nobody lifts the platform on which they stand or jump', async () => {
  const { world, me } = await setUp();
  const panel = world.objectDefinitions.get('fixtures.panel-large');
  const place = (z: number) =>
    world.objects.create(panel, {
      position: [0, 0.03, z],
      rotation: [0, Math.PI / 2, 0],
      owner: me.participant.id,
    });
  world.objects.joint(place(-3.9), place(-0.9), {
    type: 'weld',
    anchorA: [-1.5, 0, 0],
    anchorB: [1.5, 0, 0],
  });
  me.standAt(0, -1.2);
  me.clickAt([0, 0.05, -3.9]);
  expect(me.status().held).toBeDefined();
  for (let jumps = 0; jumps < 4; jumps++) me.submit({ pitch: -0.3, actions: ['jump'] }, 1);
  expect(me.body().pos.y).toBeLessThan(0.1);
});

test('nobody lifts the boat that they are on', async () => {
  const { world, me } = await setUp();
  const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, 0, -6, 0);
  const bow: Vector3Tuple = [0, 0.6, -4];
  me.clickAt(bow);
  expect(me.status().held).toBeDefined();
  me.body().board(boat, new V(0, boat.type.deckY, 0));
  me.wait();
  expect(me.status().held).toBeUndefined();
  expect(me.clickAt(bow)).toBe("You can't move the boat that you are on");
});

test.each([
  ['object:fixtures.panel-large', 0.6],
  ['object:fixtures.panel-steel', 0.6],
  ['prop:pallet', 0.3],
])('%s takes up whoever has walked onto it', async (id, x) => {
  const { game, world, me } = await setUp();
  me.select(id);
  me.clickAt([0, 0, -5]);
  const friend = intentPlayer(game, world.join());
  friend.standAt(0, -5.1);
  me.choose('grab');
  me.clickAt([x, 0.05, -5]);
  me.submit({ yaw: 0, pitch: 0.4 }, 2);
  expect(friend.body().pos.y).toBeGreaterThan(2);
});

test('the wheel moves the hold a metre at a time, down to 2.5 m', async () => {
  const { me, lift } = await setUp();
  lift('crate', -1.5);
  const distances = [0, 3, -3, -1].map((toolWheel) => {
    me.submit({ toolWheel });
    return -(me.status().construction?.heldPreview?.position[2] ?? 0);
  });
  expect(distances).toEqual([3, 4, 3, 2.5].map((metres) => expect.closeTo(metres, 1)));
});

test('a held prop stops a metre short of a wall', async () => {
  const { me, lift } = await setUp({
    mapData: { objects: [{ type: 'block', position: [4.5, 2, 0], size: [1, 4, 3] }] },
  });
  const { body } = lift('cone', -6);
  me.submit({ yaw: -Math.PI / 2 }, 4);
  expect(body.translation().x).toBeCloseTo(3, 1);
});

test('a throw adds 18 m/s whatever the mass, and undo puts the prop back at rest', async () => {
  const { me, lift, physics } = await setUp();
  for (const type of ['cone', 'barrel']) {
    const { prop, body, start } = lift(type);
    me.rightClick();
    expect(body.linvel().z).toBeCloseTo(-18, 0);
    me.command('free.undo');
    expect(poseOf(prop).position.distanceTo(start.position)).toBeLessThan(0.001);
    expect(lengthOf(body.linvel())).toBe(0);
    physics.removeProp(prop);
  }
});

test('a light thing is lifted, thrown and put back with the heavy ones that are welded to it', async () => {
  const { me, physics } = await setUp();
  const barrels = [-2, -1, 1, 2].map((x) => physics.addProp('barrel', new V(x, 0, -5)).body);
  const cone = physics.addProp('cone', new V(0, 0, -5)).body;
  for (const barrel of barrels) {
    const anchorB = new V()
      .copy(cone.translation())
      .sub(barrel.translation() as V)
      .toArray();
    createJoint(physics, cone, barrel, {
      type: 'weld',
      axis: [0, 1, 0],
      length: 1,
      anchorA: [0, 0, 0],
      anchorB,
    });
  }
  me.wait(0.5);
  const starts = barrels.map((body) => poseOf({ body }).position);
  me.clickAt(poseOf({ body: cone }).position.toArray());
  me.submit({ pitch: 0.3 }, 5);
  const [x, y, z] = me.status().construction?.heldPreview?.position ?? [0, 0, 0];
  expect(poseOf({ body: cone }).position.distanceTo(new V(x, y, z))).toBeLessThan(0.1);
  expect(Math.max(...barrels.map((body) => lengthOf(body.linvel())))).toBeLessThan(0.1);
  me.rightClick();
  for (const body of [cone, ...barrels]) expect(lengthOf(body.linvel())).toBeCloseTo(18, 0);
  me.wait(0.5);
  me.command('free.undo');
  for (const [n, barrel] of barrels.entries()) {
    expect(poseOf({ body: barrel }).position.distanceTo(starts[n] as V)).toBeLessThan(0.001);
  }
});

test('undo reaches what was thrown away, but no other edits from more than 25 m', async () => {
  const { me, lift } = await setUp();
  const { prop, start } = lift('cone', -6);
  me.click();
  me.wait(0.5);
  me.choose('freeze');
  me.clickAt(poseOf(prop).position.toArray());
  me.standAt(0, 30);
  me.command('free.undo');
  expect(me.status().message).toMatch(/^Can't undo that now: "cone" lies 3\d m away, .* reaches 25 m$/);
  me.standAt(0, 0);
  me.command('free.undo');
  me.standAt(0, 30);
  me.command('free.undo');
  expect(me.status().message).toBe('Undone');
  expect(poseOf(prop).position.distanceTo(start.position)).toBeLessThan(0.001);
});

test('undo puts back what hangs on a frozen thing, whichever quaternion stands for its rotation', async () => {
  const { physics, me } = await setUp();
  const pallet = physics.addProp('pallet', new V(3, 0, -5));
  pallet.body.setBodyType(physics.R.RigidBodyType.Fixed, true);
  const cone = physics.addProp('cone', new V(0, 0, -5));
  const settings = {
    type: 'rope',
    length: 9,
    anchorA: [0, 0, 0],
    anchorB: [0, 0, 0],
    axis: [0, 1, 0],
  } as const;
  createJoint(physics, pallet.body, cone.body, settings);
  me.wait(0.5);
  const start = poseOf(cone);
  me.clickAt(start.position.toArray());
  me.submit({ yaw: 0.4, pitch: 0 }, 1);
  me.click();
  const { x, y, z, w } = pallet.body.rotation();
  pallet.body.setRotation({ x: -x, y: -y, z: -z, w: -w }, true);
  me.command('free.undo');
  expect(me.status().message).toBe('Undone');
  expect(poseOf(cone).position.distanceTo(start.position)).toBeLessThan(0.001);
});

/** The player moves a cone, which another one then welds to their own crate. `moved` is how far these move afterwards. */
async function buildWithMovedCone(settings?: Record<string, unknown>) {
  const { game, world, me, physics, lift } = await setUp({ settings });
  const cone = lift('cone').prop;
  me.submit({ yaw: 0.5, pitch: -0.1 }, 1);
  me.click();
  me.wait(1);
  const owner = intentPlayer(game, world.join());
  owner.standAt(2, 0);
  const { x, z } = cone.body.translation();
  const crate = physics.addProp('crate', new V(x + 1, 0, z));
  Object.assign(crate, { sandboxOwner: owner.participant.id });
  me.wait(0.5);
  owner.choose('weld');
  for (const { body } of [crate, cone]) owner.clickAt(poseOf({ body }).position.toArray());
  const parts = [cone, crate];
  const starts = parts.map(poseOf);
  const moved = (): number =>
    Math.max(...parts.map((part, n) => poseOf(part).position.distanceTo(starts[n]?.position ?? new V())));
  return { me, owner, cone, crate, moved };
}

test("a prop of the map that is welded to another player's things is theirs, also for undo", async () => {
  const { me, owner, cone, moved } = await buildWithMovedCone();
  const at = poseOf(cone).position.toArray();
  expect(me.clickAt(at)).toBe('You can only move your own spawned objects');
  me.choose('weld');
  expect(me.clickAt(at)).toBe('You can only build with your own spawned objects');
  me.command('free.undo');
  me.wait(0.5);
  expect(me.status().message).toBe(`Can't undo that now: "cone" belongs to someone else`);
  Object.assign(cone, { sandboxOwner: me.participant.id });
  me.choose('grab');
  expect(me.clickAt(at)).toBe('This is welded to something that belongs to someone else');
  expect(moved()).toBeLessThan(0.01);
  Object.assign(cone, { sandboxOwner: undefined });
  owner.command('free.undo');
  me.command('free.undo');
  expect([me.status().message, moved() > 1]).toEqual(['Undone', true]);
});

test('with sharing on, undo leaves a thing where others have built with it or hold it', async () => {
  const { me, owner, crate, moved } = await buildWithMovedCone({ sharing: true });
  me.command('free.undo');
  expect(me.status().message).toMatch(/joined to something that can't go back with it$/);
  owner.choose('grab');
  owner.clickAt(poseOf(crate).position.toArray());
  me.command('free.undo');
  expect(me.status().message).toMatch(/someone is holding "cone"$/);
  expect(moved()).toBeLessThan(0.5);
});

test.each<[string, (game: Awaited<ReturnType<typeof setUp>>) => void]>([
  ['dies', ({ me }) => void me.body().damage(1000)],
  ['switches to the spawn mode', ({ me }) => me.command('free.mode', 'spawn')],
  ['puts the tool gun away', ({ me }) => me.submit({ slot: 1 })],
])('the hold ends when the player %s', async (_, end) => {
  const game = await setUp();
  game.me.body().give('rifle');
  game.me.body().select('tool');
  game.lift();
  expect(game.me.status().held).toBeDefined();
  end(game);
  game.me.wait(0.1);
  expect(game.me.status().held).toBeUndefined();
});

test.each([
  ['jet', -0.3],
  ['jet', -1.2],
  ['rowboat', 1.3],
])('a lifted %s does not push its holder away at a pitch of %d', async (type, pitch) => {
  const { world, me } = await setUp();
  world.addVehicle(type, 'friendly', 0, new V(0, 0, -10));
  me.clickAt([0, 0.7, -10]);
  me.submit({ yaw: 0, pitch }, 3);
  expect(me.status().held).toBeDefined();
  expect(me.body().pos.length()).toBeLessThan(0.1);
});

test('a vehicle can be lifted by its owner only, and undo first puts it back', async () => {
  const { game, world, me } = await setUp();
  me.select('vehicle:tank');
  me.clickAt([0, 0, -9]);
  me.wait(1);
  const tank = world.vehicles[0] as Vehicle;
  const hull: Vector3Tuple = [0, 1, -9];
  const guest = intentPlayer(game, world.join());
  guest.standAt(8, -9);
  guest.choose('grab');
  expect(guest.clickAt(hull)).toBe('You can only move your own spawned vehicles');
  me.choose('grab');
  me.clickAt(hull);
  me.submit({ pitch: 0.6 }, 2);
  expect([tank.gravityHeld, tank.pos.y > 3]).toEqual([true, true]);
  me.command('free.undo');
  me.wait(0.5);
  expect([tank.gravityHeld, tank.removed]).toEqual([false, false]);
  expect(tank.pos.distanceTo(new V(0, 0, -9))).toBeLessThan(0.2);
  me.command('free.undo');
  expect(tank.removed).toBe(true);
});
