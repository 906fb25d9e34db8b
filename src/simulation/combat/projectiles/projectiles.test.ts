import { expect, test, vi } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { ServiceRound } from '#game/services/testing/serviceRound.ts';
import { CENTRE_HEIGHT } from '#simulation/smoke/smokeField.ts';
import { FiringRange, WALL_TOP, WALL_Z } from '../testing/firingRange.ts';

test.each([1 / 60, 0.05, 0.1])('no rock passes through a character at steps of %f s', (dt) => {
  const world = new FiringRange();
  const thrower = world.armed('rock');
  const target = world.dummy(0, 0);
  const hurt = world.record('hurt');
  for (let n = 0; n < 20; n++) {
    target.placeOnGround(new V(0, 0, -4 - n * 0.13));
    thrower.attack();
    world.pass(0.7, dt);
  }
  expect(hurt.map(({ kind }) => kind)).toEqual(Array(20).fill('thrown'));
  expect(world.projectiles.list).toEqual([]);
});

test('a rock stops at a vehicle, and protects whoever is behind it', () => {
  const world = new FiringRange();
  const thrower = world.armed('rock');
  world.tank(0, -8);
  const target = world.dummy(0, -14);
  thrower.faceToward(new V(0, 1, -14));
  thrower.attack();
  world.pass(1);
  expect([target.health, world.projectiles.list]).toEqual([1e6, []]);
});

test('a throw inherits the running speed, and needs room', () => {
  const world = new FiringRange();
  const runner = world.armed('rock');
  runner.moveVel.set(2, 0, -3);
  runner.attack();
  world.armed('rock', { z: WALL_Z + 0.5 }).attack();
  expect(world.armed('rock', { z: WALL_Z + 0.1 }).attack()).toBe(false);
  const [running, cramped] = world.projectiles.list;
  expect(running?.vel).toEqual(new V(2, 3, -30));
  expect(cramped?.mesh.position.z).toBeCloseTo(WALL_Z + 0.12);
});

test.each(['rock', 'grenade'])('a %s clears the wall that its thrower looks over', async (id) => {
  const world = await new FiringRange().withPhysics();
  const thrower = world.armed(id, { z: WALL_Z + 0.5 });
  thrower.pos.y = WALL_TOP + 0.1 - thrower.eyeHeight;
  thrower.attack();
  world.pass(0.2);
  expect(world.projectiles.list[0]?.mesh.position.z).toBeLessThan(WALL_Z - 1);
});

test.each([
  ['rock', true],
  ['grenade', false],
  ['grenade', true],
])('a %s aimed at a point passes it on time (physics: %s)', async (id, hasPhysics) => {
  const world = hasPhysics ? await new FiringRange().withPhysics() : new FiringRange();
  const thrower = world.armed(id);
  world.pass(0.1);
  const point = new V(20, 1, 0);
  expect(thrower.attackAt(point, 1.1)).toBe(true);
  world.pass(1.1);
  expect(world.projectiles.list[0]?.mesh.position.distanceTo(point)).toBeLessThan(0.7);
});

test.each([
  ['standing', 0, -0.25, new V()],
  ['lying', 1, -0.8, new V()],
  ['lying on a wall', 1, -0.8, new V(8, WALL_TOP, WALL_Z - 0.5)],
])('a grenade thrown at the ground while %s comes to rest near there', async (_stance, prone, pitch, at) => {
  const world = await new FiringRange().withPhysics();
  const thrower = Object.assign(world.armed('grenade'), { prone, pitch, yaw: Math.PI / 2 });
  thrower.pos.copy(at);
  thrower.attack();
  world.pass(2.8);
  const [grenade] = world.projectiles.list;
  expect(grenade?.vel.length()).toBeLessThan(0.1);
  expect(grenade?.mesh.position.y).toBeCloseTo(at.y + 0.07);
  expect(grenade?.mesh.position.x).toBeGreaterThan(at.x - 18);
});

test('a grenade that is lobbed for most of its fuse explodes at the point', async () => {
  const world = await new FiringRange().withPhysics();
  const explosions = world.record('explosion');
  world.armed('grenade').attackAt(new V(20, 0, 0), 2.7);
  world.pass(3.1);
  expect(explosions[0]?.pos.distanceTo(new V(20, 0, 0))).toBeLessThan(1.5);
});

test.each([0.8, 15])('a throw at a point %f m away starts before the face, and needs no flight time', (x) => {
  const world = new FiringRange();
  const hurt = world.record('hurt');
  const thrower = world.armed('rock');
  thrower.attackAt(world.dummy(x, 0).pos.clone().setY(1.2));
  const start = world.projectiles.list[0]?.mesh.position ?? new V();
  expect(start.distanceTo(thrower.eyeWorld(new V()))).toBeGreaterThan(0.4);
  world.pass(2);
  expect(hurt).toHaveLength(1);
});

test.each([false, true])(
  'a grenade bounces off a wall and explodes on its fuse (physics: %s)',
  async (hasPhysics) => {
    const world = hasPhysics ? await new FiringRange().withPhysics() : new FiringRange();
    const thrower = world.armed('grenade', { z: WALL_Z + 8 });
    const nodes = world.scene.children.length;
    const [thrown, explosions] = [world.record('thrown'), world.record('explosion')];
    thrower.health = 1e6;
    thrower.attack();
    expect([thrown.length, thrower.item.id]).toEqual([1, 'rock']);
    world.pass(2.95);
    expect(explosions).toEqual([]);
    world.pass(0.1);
    expect(explosions).toMatchObject([{ radius: 7, pos: { y: expect.closeTo(0.08, 1) } }]);
    expect(explosions[0]?.pos.z).toBeGreaterThan(WALL_Z + 1);
    expect([world.scene.children.length, world.physics?.grenades.size ?? 0]).toEqual([nodes, 0]);
  },
);

test('a rock damages a hull, but not its own just after the throw', () => {
  const world = new FiringRange();
  const [own, other] = [world.rowboat(0, 0), world.rowboat(20, 0)];
  const thrower = world.armed('rock');
  thrower.board(own, new V(0, 0.4, 0));
  for (const { x } of world.boats) world.projectiles.spawn(new V(x, 1.2, 0), new V(0, -9, 0), thrower, 34);
  world.pass(1);
  expect([own.health, other.health]).toEqual([100, 93]);
});

test('smoke is replicated, blocks sight and ends with the round', () => {
  const world = new FiringRange();
  const replicated = () => world.replication.snapshot(undefined).entities.map(({ fields }) => fields);
  world.armed('smokeGrenade').attackAt(new V(0, 0, -5), 1);
  expect(replicated()).toContainEqual({ flight: expect.objectContaining({ kind: 'smoke', life: 0 }) });
  const sees = () => world.lineOfSight(new V(0, 1.7, 10), new V(0, 1.7, -25));
  expect(sees()).toBe(true);
  world.pass(5);
  expect(sees()).toBe(false);
  expect(replicated()).toContainEqual({ volume: expect.objectContaining({ size: 8, density: 1 }) });
  world.clearRound();
  expect(sees()).toBe(true);
});

test.each([false, true])(
  'grenades sink slowly, and their splash and smoke are on the water (physics: %s)',
  async (hasPhysics) => {
    const world = hasPhysics ? await new FiringRange().withPhysics() : new FiringRange();
    world.waveHeight = () => 50;
    const [burst, explosions] = [vi.spyOn(world.effects, 'burst'), world.record('explosion')];
    const thrower = world.armed('rock', { z: 20 });
    for (const [x, def] of [ITEMS.grenade, ITEMS.smokeGrenade].entries())
      world.projectiles.spawn(new V(x, 49, 0), new V(), thrower, 0, def);
    world.pass(3.1);
    expect(explosions[0]?.pos.y).toBeGreaterThan(45);
    expect(burst).toHaveBeenCalledWith(new V(0, 50, 0), 'splash', 26, 5, 8);
    expect(world.smoke.clouds).toMatchObject([{ pos: { y: 50 + CENTRE_HEIGHT } }]);
  },
);

test("what a script's character throws or fires is removed with its resource group", () => {
  const { world, game } = new ServiceRound();
  const group = game.resources.create('squad');
  const owner = world.character();
  group.track(owner);
  const high = new V(0, 500, 0);
  world.projectiles.spawn(high, new V(), owner, 0, ITEMS.smokeGrenade);
  world.projectiles.spawn(high, new V(), owner, 34);
  world.ordnance.fire({ pos: high, vel: new V(), def: {}, owner });
  world.pass(2.1);
  const counts = () =>
    [world.smoke.clouds, world.projectiles.list, world.ordnance.list].map(({ length }) => length);
  expect(counts()).toEqual([1, 1, 1]);
  group.dispose();
  expect(counts()).toEqual([0, 0, 0]);
});

test('a full resource group leaves throws unowned and warns once', () => {
  const { world, game } = new ServiceRound();
  const group = game.resources.create('squad');
  const owner = world.character();
  group.track(owner);
  for (let n = 1; n < 4096; n++) group.own(() => {});
  for (let n = 0; n < 2; n++) world.projectiles.spawn(new V(0, 9, 0), new V(), owner, 34);
  group.dispose();
  expect([world.projectiles.list.length, world.problems.length]).toEqual([2, 1]);
});
