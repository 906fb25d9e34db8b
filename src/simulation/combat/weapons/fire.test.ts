import { expect, test } from 'vitest';
import { weaponDefinition } from '#content/definitions/weapons/weaponDefinition.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { type ItemInstance, makeItem } from '../../inventory/item.ts';
import { FiringRange, WALL_TOP, WALL_Z } from '../testing/firingRange.ts';
import { fireWeapon, previewWeapon } from './weaponQueries.ts';

const GUNS = Object.keys(ITEMS).filter((id) => ITEMS[id]?.kind === 'gun');

/** Turns the held gun into an authored one with two barrels. */
function twinBarrels({ item }: Character, pattern: string, second: object = {}): void {
  const emitters = [{ position: [-0.2, 0, -0.3] }, { position: [0.2, 0, -0.3], ...second }];
  const weapon = { apiVersion: 1, preset: 'rifle', pattern, emitters };
  Object.assign(item, { def: weaponDefinition({ ...item.def, recoil: 0, weapon }) });
}

test.each(GUNS)('%s hits what it is aimed at, spends a round and kicks', (id) => {
  const world = new FiringRange();
  const shooter = world.armed(id);
  const [shots, hurt] = [world.record('shot'), world.record('hurt')];
  const gun = ITEMS[id] as GunDefinition;
  // Too close for any spread to miss, but outside a rocket's blast.
  const target = world.dummy(0, gun.projectile ? -8 : -3);
  expect([shooter.attack(), shooter.attack()]).toEqual([true, false]);
  world.pass(0.3);
  expect(shooter.item.ammo).toBe(gun.magazine - 1);
  expect(shooter.pitch).toBeCloseTo(gun.recoil ?? 0);
  expect(shots.map(({ character, item }) => [character.id, item])).toEqual([[shooter.id, gun]]);
  expect(hurt[0]?.kind).toBe(gun.projectile ? 'explosion' : 'bullet');
  expect(hurt[0]?.attacker).toBe(shooter);
  expect(hurt[0]?.character).toBe(target);
});

test.each([
  [0.1, 60],
  [0.075, 60],
  [0.075, 30],
  [0.14, 144],
  [0.01, 60],
])('a held trigger fires every %f s at %d steps a second', (fireInterval, rate) => {
  const world = new FiringRange();
  const shooter = world.armed('rifle');
  Object.assign(shooter.item, { ammo: 200, def: { ...ITEMS.rifle, fireInterval } });
  const shots = world.record('shot');
  for (let step = 0; step < 2 * rate; step++) {
    shooter.attack();
    expect(shooter.attack()).toBe(false);
    world.simulate(1 / rate);
  }
  expect(shots).toHaveLength(Math.min(2 * rate, Math.ceil(2 / fireInterval)));
});

test('pellets are traced one by one, with one muzzle flash', () => {
  const world = new FiringRange();
  const effects = world.record('effect');
  world.armed('shotgun').attack();
  expect(effects.map(({ args }) => args[3])).toEqual([false, ...Array(8).fill(true)]);
  expect(new Set(effects.map(({ args }) => (args[1] as V).x)).size).toBe(9);
});

test('against a wall, bullets hit it and a rocket is not fired', () => {
  const world = new FiringRange();
  const behind = world.dummy(0, WALL_Z - 2);
  const effects = world.record('effect');
  const shooter = world.armed('sniper50', { z: WALL_Z + 0.5 });
  expect(previewWeapon(shooter)[0]?.blocked).toBe(true);
  expect(shooter.attackAt(behind.eyeWorld(new V()))).toBe(true);
  expect(effects.map(({ args }) => (args[1] as V).z)).toEqual([expect.closeTo(WALL_Z)]);
  const gunner = world.armed('rpg', { x: 5, z: WALL_Z + 0.5 });
  expect([gunner.attack(), gunner.item.ammo, gunner.cooldown]).toEqual([false, 1, 0]);
});

test.each([0.5, 1.5])('a rocket clears the wall %f m ahead that its shooter looks over', (distance) => {
  const world = new FiringRange();
  const shooter = world.armed('rpg', { z: WALL_Z + distance });
  shooter.pos.y = WALL_TOP + 0.1 - shooter.eyeHeight;
  expect(previewWeapon(shooter)[0]).toMatchObject({
    blocked: false,
    hit: { distance: expect.closeTo(ITEMS.rpg.range) },
  });
  expect(shooter.attack()).toBe(true);
  world.pass(0.1);
  expect(world.ordnance.list[0]?.pos.z).toBeLessThan(WALL_Z - 1);
});

test('a bullet clears the wall right ahead that its shooter looks over, and hits what the crosshair is on', () => {
  const world = new FiringRange();
  const shooter = world.armed('rifle', { z: WALL_Z + 0.5 });
  shooter.pos.y = WALL_TOP + 0.1 - shooter.eyeHeight;
  const target = shooter.eyeWorld(new V()).add(new V(0, 0, -ITEMS.rifle.range));
  const [shot] = previewWeapon(shooter);
  expect(target.distanceTo(new V(...(shot?.hit.point ?? [])))).toBeLessThan(1);
  expect(shooter.attack()).toBe(true);
});

test.each([1.05, 2])(
  'a bullet clears the corner beside the gun, and hits somebody %f m ahead',
  (distance) => {
    const world = new FiringRange();
    const shooter = world.armed('rifle', { x: -10.05, z: WALL_Z + 0.6 });
    world.dummy(shooter.pos.x, shooter.pos.z - distance);
    expect(previewWeapon(shooter)[0]?.hit.kind).toBe('character');
  },
);

test('a bullet hits somebody in the crosshair whom the muzzle is beside', () => {
  const world = new FiringRange();
  world.dummy(-0.3, -0.9);
  expect(previewWeapon(world.armed('rifle'))[0]?.hit.kind).toBe('character');
});

test('a bullet spares the friend whom its shooter looks past', () => {
  const world = new FiringRange();
  world.character(0.5, -0.6);
  expect(previewWeapon(world.armed('rifle'))[0]?.hit.kind).toBe('world');
});

test.each<[string, Partial<Character>, V]>([
  ['the eye', { firingView: 'first' }, new V(0, 0, 0)],
  ['a smoothed camera, by at most 0.7 m', { firingView: 'first', cameraEyeOffset: 9 }, new V(0, 0.7, 0)],
  ['a chase camera', { firingView: 'third', cameraAimPoint: new V(3, 1.62, WALL_Z) }, new V(3, 0, 0)],
])('shots converge on the crosshair of %s', (_name, view, offset) => {
  const world = new FiringRange();
  const shooter = Object.assign(world.armed('rifle'), view);
  Object.assign(shooter.item, { def: { ...ITEMS.rifle, spread: 0 } });
  const effects = world.record('effect');
  shooter.attack();
  const expected = shooter.eyeWorld(new V()).setZ(WALL_Z).add(offset);
  expect(expected.distanceTo(effects[0]?.args[1] as V)).toBeLessThan(0.06);
});

test.each<[Partial<Character>, number]>([
  [{ aimT: 1 }, ITEMS.rifle.aimSpread ?? 1],
  [{ crouch: 1 }, 0.8],
  [{ crouch: 1, prone: 1 }, 0.6],
  [{ roleDef: { stillSpread: 0.5 } }, 0.5],
  [{ roleDef: { stillSpread: 0.5 }, moving: true }, 1],
])('spread with %o', (state, factor) => {
  const shooter = Object.assign(new FiringRange().armed('rifle'), state);
  expect(shooter.weaponSpread() / ITEMS.rifle.spread).toBeCloseTo(factor);
});

test('reloading moves rounds from the pockets, unless another item is selected', () => {
  const world = new FiringRange();
  const shooter = world.armed('revolver', { rounds: 2, spare: 18 });
  expect([shooter.reload(), shooter.reload(), shooter.attack()]).toEqual([true, false, false]);
  shooter.select('rocks');
  expect(shooter.usableGun()).toBe('sidearm');
  shooter.select('sidearm');
  world.pass(5);
  expect(shooter.item.ammo).toBe(2);
  shooter.reload();
  world.pass(5);
  expect([shooter.item.ammo, shooter.reserveFor(), shooter.reload()]).toEqual([6, 14, false]);
});

test.each<[what: string, replacement: ItemInstance | undefined]>([
  ['an empty hand', undefined],
  ['another gun of its kind', makeItem('revolver', { ammo: 1 })],
])('a reload ends when the inventory leaves %s', (_what, replacement) => {
  const world = new FiringRange();
  const shooter = world.armed('revolver', { rounds: 2, spare: 18 });
  shooter.reload();
  world.pass(0.1);
  const gun = shooter.inv.weapons.sidearm!;
  shooter.inv.remove(gun);
  if (replacement) shooter.inv.add(replacement);
  world.pass(0.1);
  expect(shooter.canAttack()).toBe(true);
  world.pass(5);
  expect([gun.ammo, replacement?.ammo, shooter.inv.count('ammo357')]).toEqual([2, replacement && 1, 18]);
});

test('a gun that takes no time to reload is loaded with the next step', () => {
  const world = new FiringRange();
  const shooter = world.armed('revolver', { rounds: 0, spare: 18 });
  Object.assign(shooter.item, { def: { ...shooter.item.def, reloadTime: 0 } });
  shooter.reload();
  world.pass(0.1);
  expect([shooter.item.ammo, shooter.reserveFor()]).toEqual([6, 12]);
});

test('an endless magazine has no room for more rounds', () => {
  const shooter = new FiringRange().armed('revolver', { rounds: Infinity, spare: 18 });
  Object.assign(shooter.item, { def: { ...shooter.item.def, magazine: Infinity } });
  expect([shooter.reload(), shooter.item.ammo, shooter.reserveFor()]).toEqual([false, Infinity, 18]);
});

test('an empty shotgun reloads shell by shell, and fires between shells', () => {
  const world = new FiringRange();
  const shooter = world.armed('shotgun', { rounds: 0, spare: 4 });
  expect([shooter.attack(), shooter.reloading, shooter.attack()]).toEqual([true, true, false]);
  world.pass(2.5 * ITEMS.shotgun.reloadTime);
  expect([shooter.attack(), shooter.item.ammo, shooter.reloading]).toEqual([true, 1, false]);
  shooter.reload();
  world.pass(5);
  expect([shooter.item.ammo, shooter.reserveFor(), shooter.reloading]).toEqual([3, 0, false]);
});

test('twin barrels fire in turn, or together for two rounds', () => {
  const world = new FiringRange();
  const shooter = world.armed('rifle', { rounds: 5 });
  const effects = world.record('effect');
  const pull = () => {
    world.pass(1);
    shooter.attack();
    return effects.splice(0).map(({ args }) => ((args[0] as V).x > 0.23 ? 'right' : 'left'));
  };
  twinBarrels(shooter, 'alternating');
  expect([pull(), pull()]).toEqual([['left'], ['right']]);
  twinBarrels(shooter, 'simultaneous');
  expect([pull(), pull(), shooter.item.ammo]).toEqual([['left', 'right'], [], 1]);
});

test('an angled emitter deflects its shot relative to the view', () => {
  const shooter = Object.assign(new FiringRange().armed('rifle'), { yaw: Math.PI / 2 });
  twinBarrels(shooter, 'simultaneous', { direction: [1, 0, -1] });
  const directions = previewWeapon(shooter).map(({ direction }) => direction);
  const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 1));
  expect(directions).toEqual([near(-1, 0, 0), near(-Math.SQRT1_2, 0, -Math.SQRT1_2)]);
});

test('a preview names the zone that is hit, and follows a rocket to where it lands', () => {
  const world = new FiringRange();
  const target = world.dummy(9, 0).pos.clone().setY(1.85);
  const [bullet] = previewWeapon(world.armed('rifle'), { target, direction: new V(1, 0, 0) });
  expect(bullet).toMatchObject({
    projectile: false,
    blocked: false,
    hit: { kind: 'character', zone: 'head' },
  });

  const gunner = world.armed('rpg', { x: -5 });
  Object.assign(gunner.item, { def: { ...ITEMS.rpg, spread: 0 } });
  const explosions = world.record('explosion');
  const [rocket] = previewWeapon(gunner);
  expect(fireWeapon(gunner)).toBe(true);
  world.pass(1);
  expect(explosions[0]?.pos.distanceTo(new V().fromArray(rocket?.points.at(-1) ?? []))).toBeLessThan(0.1);
});

test('weapon queries refuse bad aims', () => {
  const world = new FiringRange();
  const shooter = world.armed('rifle');
  const direction = new V();
  expect(() => fireWeapon(world.armed('knife', { x: 3 }))).toThrow('Equip a gun first');
  expect(() => fireWeapon(shooter, { direction })).toThrow('Weapon aim needs a nonzero finite direction');
  expect(() => previewWeapon(shooter, { target: new V(Number.NaN) })).toThrow('Invalid weapon target');
  expect([fireWeapon(shooter), fireWeapon(shooter, { direction })]).toEqual([true, false]);
});

test('a damage hook that throws or fires again costs only itself', () => {
  const world = new FiringRange();
  const shooter = world.armed('shotgun');
  world.dummy(0.2, -2.5);
  const fail = () => {
    throw new Error('broken');
  };
  world.mode = { canDamage: fail, modifyDamage: fail, onShot: fail, onHurt: () => void shooter.attack() };
  const hurt = world.record('hurt');
  expect(shooter.attack()).toBe(true);
  expect([hurt.length, shooter.item.ammo]).toEqual([9, ITEMS.shotgun.magazine - 1]);
  expect(world.problems.splice(0)).toHaveLength(3);
});

test.each(['canDamage', 'modifyDamage'])('a character that %s kills is not hurt after its death', (hook) => {
  const world = new FiringRange();
  const victim = world.dummy(0, -5);
  const [hurt, died] = [world.record('hurt'), world.record('died')];
  world.mode = { [hook]: () => victim.die() };
  world.armed('rifle').attackAt(victim.eyeWorld(new V()));
  expect([hurt.length, died.length]).toEqual([0, 1]);
});
