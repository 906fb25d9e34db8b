import { expect, test, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { visibleEnemy } from '#simulation/npc/perception/visibleEnemy.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { addonPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { addDummy, addNpc } from './testing/basicNpcs.ts';

test.each([
  [['rifle', 'knife'], 3, 'rifle'],
  [['knife'], 5, 'knife'],
  [['knife'], 20, 'rock'],
  [['sniper50', 'glock'], 10, 'glock'],
  [['sniper50', 'glock'], 20, 'sniper50'],
  [['sniper50'], 10, 'sniper50'],
  [['rpg', 'glock'], 50, 'glock'],
  [['rpg'], 50, 'rpg'],
])('with %j and a target at %i m, an NPC holds the %s', async (items, distance, held) => {
  const { world } = await createTestWorld();
  const ai = addNpc(world, [20, 0], { items });
  ai.manageWeapons(distance);
  expect(ai.c.item.id).toBe(held);
});

test("an NPC uses a package's rifle, but spares itself the blast of explosive rounds", async () => {
  const source = `export default {
    id: 'rounds', version: '1.0.0',
    provides: { items: ['rounds.explosive', 'rounds.rifle', 'rounds.carbine', 'rounds.double'] },
    install({ content: { items } }) {
      const projectile = { speed: 75, splash: { radius: 6, damage: 90 } };
      items.add('rounds.explosive', { kind: 'ammo', name: 'Explosive', projectile });
      items.add('rounds.rifle', { ...items.get('rifle'), ammo: 'rounds.explosive' });
      items.add('rounds.carbine', items.get('rifle'));
      const weapon = { apiVersion: 1, preset: 'rifle', emitters: [{}, {}] };
      items.add('rounds.double', { ...items.get('rifle'), weapon });
    },
  };`;
  const { world, step } = await createTestWorld({ files: addonPackage('rounds', source) });
  const fired = new Set<string>();
  world.events.on('shot', ({ character }) => fired.add(character.item.id));
  for (const [item, x] of [
    ['rifle', 30],
    ['rounds.rifle', -30],
  ] as const) {
    const enemy = addDummy(world, 'red', x, -8);
    const ai = addNpc(world, [x, 0], { items: [item], enemy });
    ai.think = (dt) => ai.fireAtVisibleTarget(dt);
    world.stealth.reveal(ai.c, enemy);
  }
  step(3);
  expect([...fired]).toEqual(['rifle']);

  const held = ['rounds.rifle', 'rounds.carbine', 'rounds.double'].map((gun) => {
    const ai = addNpc(world, [0, 0], { items: [gun, 'glock'] });
    // Too few for two barrels.
    Object.assign(ai.c.inv.weapons.primary1 ?? {}, { ammo: 1 });
    ai.manageWeapons(30);
    return ai.c.item.id;
  });
  expect(held).toEqual(['glock', 'rounds.carbine', 'glock']);
});

test("an NPC comes within reach of its target with a package's short-range gun", async () => {
  const source = `export default {
    id: 'fire', version: '1.0.0', provides: { items: ['fire.thrower'] },
    install({ content: { items } }) {
      items.add('fire.thrower', { ...items.get('smg'), range: 12 });
    },
  };`;
  const { world, step } = await createTestWorld({ files: addonPackage('fire', source) });
  const enemy = addDummy(world, 'red', 30, -20);
  const ai = addNpc(world, [30, 0], { items: ['fire.thrower'], enemy });
  world.stealth.reveal(ai.c, enemy);
  step(8);
  expect(enemy.alive).toBe(false);
});

test.each([
  ['close behind', 0, 10, true],
  ['farther behind', 0, 13, false],
  ['at the edge of the view cone', 49.8, 4.4, true],
  ['outside the view cone', 49.2, 8.7, false],
  ['behind a wall', 0, -20, false],
])('an enemy %s', async (_, x, z, isSeen) => {
  const { objects } = new Course().add('block', [-30, 0, -10], [6, 3, 1]);
  const { world } = await createTestWorld({ mapData: { objects } });
  const [observer, enemy] = [addDummy(world, 'blue', -30, 0), addDummy(world, 'red', x - 30, z)];
  world.stealth.reveal(observer, enemy);
  expect(visibleEnemy(observer, world, BASE_PROFILE, [enemy])).toBe(isSeen ? enemy : undefined);
});

test('an enemy who lies with the head at a thin wall is seen only from this side of it', async () => {
  const { objects } = new Course().add('block', [-30, 0, -10], [12, 3, 0.1]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const enemy = addDummy(world, 'red', -30, -9);
  enemy.input.prone = true;
  step(2);
  const observers = [-16, -4].map((z) => addDummy(world, 'blue', -30, z));
  for (const observer of observers) world.stealth.reveal(observer, enemy);
  const seen = observers.map((observer) => visibleEnemy(observer, world, BASE_PROFILE, [enemy]) === enemy);
  expect(seen).toEqual([false, true]);
});

test.each([['rifle'], ['knife']])(
  'an NPC with a %s kills its target, and tests its line of sight once a step',
  async (item) => {
    const { world, step } = await createTestWorld();
    const enemy = addDummy(world, 'red', 30, -8);
    const ai = addNpc(world, [30, 0], { items: [item], enemy });
    step(0.6);
    expect(ai.target).toBe(enemy);
    ai.perception.timer = 1;
    const lineOfSight = vi.spyOn(world, 'lineOfSight');
    step();
    expect(lineOfSight).toHaveBeenCalledOnce();
    step(15);
    expect(enemy.alive).toBe(false);
  },
);

test('an NPC with a bat runs around the truck between it and its target', async () => {
  const { world, step } = await createTestWorld();
  world.addVehicle('brisco-truck.truck', 'neutral', 0, new V(30, 0, 0), Math.PI / 2);
  const enemy = addDummy(world, 'red', 30, 2.8);
  addNpc(world, [30, -2.8], { items: ['bat'], enemy });
  step(8);
  expect(enemy.health).toBeLessThan(enemy.maxHealth);
});

test('a target that steps behind a wall is dropped at once, reported to the squad, and searched for', async () => {
  const { objects } = new Course().add('block', [40, 0, -20], [6, 3, 1]);
  const { world, step } = await createTestWorld({ mapData: { objects } });
  const enemy = addDummy(world, 'red', 30, -25);
  const [ai, mate] = [addNpc(world, [40, 0], { enemy }), addNpc(world, [-40, 40])];
  mate.squad = ai.squad;
  world.stealth.reveal(ai.c, enemy);
  step(0.5);
  enemy.placeOnGround(new V(40, 0, -22));
  step();
  expect([ai.target, ai.lastSeen?.x, mate.memory?.point.x, mate.target]).toEqual([
    undefined,
    30,
    30,
    undefined,
  ]);
  world.removeCharacter(enemy);
  step(8);
  expect(ai.c.pos.distanceTo(new V(30, 0, -25))).toBeLessThan(3);
});

test('an unarmed NPC takes the gun of a nearby body', async () => {
  const { world, step } = await createTestWorld();
  const victim = addDummy(world, 'red', 36, 0);
  victim.give('rifle');
  victim.die();
  const ai = addNpc(world, [30, 0], { idle: (ai) => ai.fetchWeapon() });
  step(5);
  expect(ai.c.item.id).toBe('rifle');
});

test.each([
  ['a rocket', false, 'rpg'],
  ['its sidearm when a teammate is near', true, 'glock'],
])('an NPC fires %s at a vehicle', async (_, hasMate, weapon) => {
  const { world, step } = await createTestWorld();
  const enemy = addDummy(world, 'red', 30, -30);
  world.addVehicle('tank', 'red', 0, new V(30, 0, -30));
  world.vehicles[0]?.enter(enemy);
  if (hasMate) addDummy(world, 'blue', 36, -30);
  const ai = addNpc(world, [30, 0], { items: ['rpg', 'glock'], enemy });
  ai.think = (dt) => ai.fireAtVisibleTarget(dt);
  world.stealth.reveal(ai.c, enemy);
  const fired = new Set<string>();
  world.events.on('shot', ({ character }) => fired.add(character.item.id));
  step(4);
  expect([...fired][0]).toBe(weapon);
});

test.each([
  ['line of fire', 0, -4],
  ['way of its muzzle, beside its line of sight', 0.5, -1],
])('an NPC holds fire while a teammate stands in the %s', async (_, right, z) => {
  const { world, step } = await createTestWorld();
  const [enemy, mate] = [addDummy(world, 'red', 30, -20), addDummy(world, 'blue', 30 + right, z)];
  const ai = addNpc(world, [30, 0], { items: ['rifle'], enemy });
  ai.think = (dt) => ai.fireAtVisibleTarget(dt);
  world.stealth.reveal(ai.c, enemy);
  const onShot = vi.fn();
  world.events.on('shot', onShot);
  step(3);
  expect(onShot).not.toHaveBeenCalled();
  mate.placeOnGround(new V(32, 0, -4));
  step(1);
  expect(onShot).toHaveBeenCalled();
});

test('a marksman who backs away from an enemy stays on a tower that was built during the round', async () => {
  const { world, step } = await createTestWorld();
  const physics = { mode: 'fixed', mass: 1 } as const;
  world.objects.create({ label: 'Tower', size: [4, 3, 4], color: 0, physics }, { position: [30, 1.5, 0] });
  const enemy = addDummy(world, 'red', 30, -20);
  const ai = addNpc(world, [30, 0], { items: ['dmr'], enemy });
  ai.c.placeOnGround(new V(30, 3, 0));
  world.stealth.reveal(ai.c, enemy);
  step(5);
  expect([ai.c.pos.y, ai.c.pos.z > 1]).toEqual([3, true]);
});
