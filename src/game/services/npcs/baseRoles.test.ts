// The bundled roles in a real world, spawned as a mode spawns them.
import { expect, test } from 'vitest';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { Brain } from '#simulation/npc/brain/brain.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { addonPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { createNpcRound } from './testing/npcRound.ts';

const RED = { team: 'red' };

test('a civilian strolls, flees from a shot, cowers, and calms down', async () => {
  const { spawn, dummy, active, step, until, game } = await createNpcRound();
  const civilian = spawn('civilian', 5, 5, { brain: { profile: { fleeDistance: [15, 20] } } });
  expect(until(() => civilian.pos.distanceTo(new V(5, 0, 5)) > 2, 30)).toBe(true);
  expect(active(civilian)).toBe('npc.wander');

  game.actors.teleport(civilian, { x: 5, y: 0, z: 0 });
  const farAway = spawn('civilian', 45, 45);
  const soldier = spawn('soldier', -5, 0);
  const shooter = dummy(0, 0);
  game.equipment.give(shooter, 'rifle');
  step(0.4);
  expect(shooter.attack()).toBe(true);
  expect([civilian, farAway, soldier].map((npc) => game.npc.state(npc).afraid)).toEqual([true, false, false]);
  expect(until(() => civilian.activity === 'cower', 9)).toBe(true);
  expect(civilian.pos.length()).toBeGreaterThan(14);
  expect(until(() => active(civilian) === 'npc.wander', 18)).toBe(true);
  expect(civilian.activity).toBeUndefined();
});

test('a civilian is content to get near a goal on which a tank is parked', async () => {
  const { world, spawn, until } = await createNpcRound();
  world.addVehicle('tank', 'blue', 0, new V());
  const brain = spawn('civilian', 12, 4).brain as Brain;
  Object.assign(brain, { pause: 0, stroll: new V() });
  expect(until(() => !brain.stroll, 15)).toBe(true);
});

test('a vendor opens at its post and closes in fear; a hostage surrenders to the attacker', async () => {
  const { spawn, dummy, step, until, game } = await createNpcRound();
  const vendor = spawn('vendor', 0, 0, { brain: { post: { x: 5, z: 0, heading: Math.PI / 2 } } });
  step();
  expect(game.npc.state(vendor).open).toBe(false);
  expect(until(() => game.npc.state(vendor).open, 5)).toBe(true);
  expect(vendor.lookDir(new V()).x).toBeCloseTo(1);

  const hostage = spawn('hostage', 0, 5);
  hostage.damage(1, undefined, dummy(-10, 5));
  step();
  expect([hostage.activity, game.npc.state(vendor)]).toEqual(['hands', { afraid: true, open: false }]);
  expect(hostage.lookDir(new V()).x).toBeCloseTo(-1);
});

test('a vendor rests beside a tank on its post, and goes there when that has left', async () => {
  const { world, game, spawn, step, until } = await createNpcRound();
  const tank = world.addVehicle('tank', 'blue', 0, new V());
  const vendor = spawn('vendor', 12, 4, { brain: { post: { x: 0, z: 0 } } });
  step(20);
  const isResting = () => vendor.input.moveY === 0;
  expect(until(isResting, 10)).toBe(true);
  step(2);
  expect(isResting()).toBe(true);
  game.vehicles.remove(tank);
  expect(until(() => game.npc.state(vendor).open, 20)).toBe(true);
});

test('a vendor goes to its post as soon as the shop is unlocked', async () => {
  const shop = new Course()
    .add('block', [-4, 0, 0], [0.4, 3, 8])
    .add('block', [4, 0, 0], [0.4, 3, 8])
    .add('block', [0, 0, -4], [8, 3, 0.4])
    .add('block', [-2.6, 0, 4], [3, 3, 0.4])
    .add('block', [2.6, 0, 4], [3, 3, 0.4])
    .add('door', [0, 0, 4], [1.2, 2.2, 0.1]);
  const { game, spawn, step, until } = await createNpcRound({ mapData: { objects: shop.objects } });
  const door = game.doors.list()[0]?.id ?? '';
  game.doors.setLocked(door, true);
  const vendor = spawn('vendor', 0, 10, { brain: { post: { x: 0, z: 0 } } });
  step(4);
  game.doors.setLocked(door, false);
  expect(until(() => game.npc.state(vendor).open, 8)).toBe(true);
});

test('a soldier whose nearest enemy is no valid target fights the next one', async () => {
  const { game, spawn, dummy, until } = await createNpcRound();
  const soldier = spawn('soldier', 0, 0, RED);
  const spared = dummy(0, -8);
  const enemy = dummy(4, -12);
  game.npc.attach(soldier, 'soldier', { validTarget: (target) => target !== spared });
  expect(until(() => !enemy.alive, 20)).toBe(true);
  expect(spared.health).toBe(100);
});

test('a hunter passes by prey that is no valid target, and looks for some that is none yet', async () => {
  const wall = { type: 'block', position: [0, 2, -12], size: [30, 4, 0.4] };
  const { game, spawn, dummy, until } = await createNpcRound({ mapData: { objects: [wall] as never } });
  const hunter = spawn('hostile', 0, 0, RED);
  const spared = dummy(0, 10);
  const enemy = dummy(0, -20);
  game.npc.attach(hunter, 'hostile', {
    validTarget: (target) => target !== spared && game.stealth.spottedBy(target).includes(hunter),
  });
  expect(until(() => !enemy.alive, 60)).toBe(true);
});

test('a soldier spots an enemy who is no valid target yet', async () => {
  const { game, spawn, dummy, until } = await createNpcRound();
  const soldier = spawn('soldier', 0, 0, RED);
  const enemy = dummy(0, -30);
  game.npc.attach(soldier, 'soldier', {
    validTarget: (target) => game.stealth.spottedBy(target).includes(soldier),
  });
  expect(until(() => !enemy.alive, 30)).toBe(true);
});

test('soldiers of two sides fight to the death', async () => {
  const { spawn, until } = await createNpcRound();
  const reds = [-6, 6].map((x) => spawn('soldier', x, 10, RED));
  const blues = [-6, 6].map((x) => spawn('soldier', x, -10, { team: 'blue', heading: Math.PI }));
  expect(until(() => [reds, blues].some((side) => side.every(({ alive }) => !alive)), 120)).toBe(true);
});

test('an NPC whose role gives it nothing to do stands still', async () => {
  const script = `export default {
    id: 'range',
    version: '1.0.0',
    provides: { roles: ['target'] },
    install: ({ npc }) => npc.roles.define('target', { loadout: ['rifle'] }),
  }`;
  const { spawn, dummy, step } = await createNpcRound({ files: addonPackage('range', script) });
  const target = spawn('target', 0, 0, RED);
  const enemy = dummy(0, -8);
  const { x, z } = target.pos;
  step(5);
  expect([target.pos.x, target.pos.z, enemy.health]).toEqual([x, z, enemy.maxHealth]);
});

test('a soldier who has only a knife runs at a near enemy', async () => {
  const { spawn, dummy, until } = await createNpcRound();
  const enemy = dummy(0, -6);
  spawn('soldier', 0, 0, { ...RED, loadout: ['knife'] });
  expect(until(() => !enemy.alive, 20)).toBe(true);
});

test('a soldier under fire runs behind a wall', async () => {
  const wall = { type: 'block', position: [7, 1.5, -2], size: [8, 3, 1] };
  const { spawn, until, game, world } = await createNpcRound({ mapData: { objects: [wall as never] } });
  const soldier = spawn('soldier', 0, 0, RED);
  const threat = new V(0, 1.6, -30);
  game.combat.suppress(soldier, { seconds: 10, from: threat });
  expect(until(() => !world.lineOfSight(threat, soldier.eyeWorld(new V())), 5)).toBe(true);
});

test.each([
  [16, 40],
  [20, 40],
  [30, 40],
  [15, 3],
  [22, 3],
  [30, 3],
  [16, 5],
  [30, 5],
  [20, 8],
])('a grenade aimed at %i m under a ceiling at %i m bursts there', async (distance, ceiling) => {
  const roof = { type: 'block', position: [0, ceiling + 0.5, -15], size: [10, 1, 40] };
  const { spawn, dummy, until, game, world } = await createNpcRound({
    mapData: { objects: [roof as never] },
  });
  const weights = { 'npc.engage-visible': 0, 'npc.patrol': 0, 'npc.investigate': 0 };
  const soldier = spawn('soldier', 0, 0, { ...RED, brain: { weights } });
  game.equipment.carry(soldier, 'grenade', 2);
  const target = dummy(0, -distance);
  const aimed = target.pos.clone();
  world.events.on('thrown', () => game.actors.remove(target));
  let burst: V | undefined;
  world.events.on('explosion', ({ pos }) => (burst = pos));
  until(() => burst, 10);
  expect(burst?.distanceTo(aimed)).toBeLessThan(1.5);
});

test.each([
  ['at a near target', 12, false],
  ['near a teammate', 20, true],
])('no grenade is thrown %s', async (_, distance, hasTeammate) => {
  const { spawn, dummy, step, game } = await createNpcRound();
  const soldier = spawn('soldier', 0, 0, {
    ...RED,
    brain: { weights: { 'npc.engage-visible': 0, 'npc.patrol': 0, 'npc.investigate': 0 } },
  });
  game.equipment.carry(soldier, 'grenade', 1);
  dummy(0, -distance);
  if (hasTeammate) dummy(8, -distance, 'red');
  step(4);
  expect([Boolean(game.npc.visibleTarget(soldier)), soldier.inv.count('grenade')]).toEqual([true, 1]);
});

test('a soldier reloads instead of throwing a grenade at a gap that is too narrow for it', async () => {
  const block = (position: number[], size: number[]) => ({ type: 'block', position, size }) as never;
  const { spawn, dummy, step, game } = await createNpcRound({
    mapData: {
      objects: [
        block([0, 3.5, -15], [40, 1, 40]),
        block([-10.1, 1.5, -10], [20, 3, 1]),
        block([10.1, 1.5, -10], [20, 3, 1]),
      ],
    },
  });
  const standAndReload = { id: 'test.reload', score: () => 100, run: (ai: Brain) => ai.manageWeapons() };
  const soldier = spawn('soldier', 0, 0, { ...RED, brain: { add: [standAndReload] } });
  game.equipment.carry(soldier, 'grenade', 1);
  Object.assign(soldier.inv.weapons.primary1!, { ammo: 0 });
  dummy(0, -20);
  step(5);
  expect([Boolean(game.npc.visibleTarget(soldier)), soldier.inv.count('grenade')]).toEqual([true, 1]);
  expect(soldier.inv.weapons.primary1?.ammo).toBeGreaterThan(0);
});

test('smoke goes up between a suppressed soldier and the threat', async () => {
  const { spawn, step, game, world } = await createNpcRound();
  const soldier = spawn('soldier', 0, 0, RED);
  game.equipment.carry(soldier, 'smokeGrenade', 1);
  game.combat.suppress(soldier, { seconds: 3, from: { x: 0, y: 1.6, z: -30 } });
  step(6);
  const isScreened = (z: number) => !world.lineOfSight(new V(-20, 1.5, z), new V(20, 1.5, z));
  expect([0, -12, -24].map(isScreened)).toEqual([false, true, false]);
});

test('a medic walks to a wounded teammate, who waits to be healed', async () => {
  const { spawn, until, active } = await createNpcRound();
  const medic = spawn('soldier', 0, 0, { ...RED, loadout: ['smg', 'healTool'] });
  const patient = spawn('soldier', 12, 0, RED);
  patient.health = 20;
  expect(until(() => medic.healingTarget === patient, 15)).toBe(true);
  expect(active(patient)).toBe('npc.await-medic');
  expect(until(() => active(medic) === 'npc.patrol', 15)).toBe(true);
  expect([patient.health > 99, patient.treatmentBy, medic.treating]).toEqual([true, undefined, undefined]);
});

test('a medic and its patient fight an enemy who comes close', async () => {
  const { spawn, dummy, until, world } = await createNpcRound();
  const medic = spawn('soldier', 0, 0, { ...RED, loadout: ['smg', 'healTool'] });
  const patient = spawn('soldier', 2, 0, RED);
  patient.health = 5;
  expect(until(() => medic.healingTarget === patient, 8)).toBe(true);
  dummy(1, -6).scriptDamageProtected = true;
  const shooters = new Set();
  world.events.on('shot', ({ character }) => shooters.add(character));
  expect(until(() => shooters.size === 2, 2)).toBe(true);
});

test('a medic walks around a wall to a patient right behind it', async () => {
  const wall = { type: 'block', position: [0, 1.5, -1], size: [5, 3, 0.2] };
  const { spawn, dummy, until, game } = await createNpcRound({ mapData: { objects: [wall as never] } });
  const medic = spawn('soldier', 0, 0, { ...RED, loadout: ['smg', 'healTool'] });
  const patient = dummy(0, -2, 'red');
  game.actors.teleport(medic, { x: 0, y: 0, z: 0 });
  game.actors.teleport(patient, { x: 0, y: 0, z: -2 });
  Object.assign(patient, { health: 20, sinceHurt: 99 });
  expect(until(() => medic.healingTarget === patient, 15)).toBe(true);
});

test('a wounded soldier waits for a player who turns to it with a healing tool', async () => {
  const { spawn, step, active, world, game } = await createNpcRound();
  const patient = spawn('soldier', 0, 0, RED);
  Object.assign(patient, { health: 50, sinceHurt: 99 });
  const { character: medic } = world.join({ name: 'Ann' });
  if (!medic) throw new Error('No character');
  Object.assign(medic, { team: 'red', yaw: 0 });
  game.actors.teleport(medic, { x: 0, y: 0, z: 4 });
  game.equipment.give(medic, 'healTool');
  medic.select('tool');
  const reactions = [true, false].map((isFacing) => {
    medic.yaw = isFacing ? 0 : Math.PI;
    step();
    return active(patient);
  });
  expect(reactions).toEqual(['npc.await-medic', 'npc.patrol']);
});

test('a follower catches up and faces the way that its leader does', async () => {
  const { spawn, dummy, step, game } = await createNpcRound();
  const follower = spawn('follower', 0, 0, RED);
  const leader = dummy(25, 0, 'red');
  leader.yaw = 1;
  expect(game.npc.follow(follower, leader)).toBe(true);
  step(8);
  expect(follower.pos.distanceTo(leader.pos)).toBeLessThan(6.1);
  expect(follower.yaw).toBe(1);
});

test('a follower that went too far after an enemy comes back to its leader before it turns again', async () => {
  const { spawn, dummy, step, active, game, world } = await createNpcRound();
  const follower = spawn('follower', 17, 0, RED);
  game.npc.follow(follower, dummy(0, 0, 'red'));
  const behaviors: unknown[] = [];
  for (let n = 0; n < 600; n++) {
    Object.assign(follower.brain!, { memory: { point: new V(45, 1.6, 0), at: world.time } });
    step();
    if (active(follower) !== behaviors.at(-1)) behaviors.push(active(follower));
  }
  expect(behaviors).toContain('npc.follow');
  expect(behaviors.length).toBeLessThan(10);
});

test('a follower that is back looks into what it hears, however far from its leader it stays', async () => {
  const { spawn, dummy, step, active, game, world } = await createNpcRound();
  const follower = spawn('follower', 20, 0, { ...RED, brain: { profile: { followDistance: [8, 14] } } });
  game.npc.follow(follower, dummy(0, 0, 'red'));
  step(6);
  Object.assign(follower.brain!, { memory: { point: new V(10, 1.6, 12), at: world.time, heard: true } });
  step();
  expect(active(follower)).toBe('npc.investigate');
});

test('a bear hunts down prey behind its back', async () => {
  const { spawn, dummy, until } = await createNpcRound();
  const bear = spawn('bear');
  const prey = dummy(0, 30);
  expect([bear.team, bear.bodyId, bear.item.id]).toEqual(['wildlife', 'bear', 'bear.claws']);
  // The limb that strikes is a foreleg.
  expect(bear.body.visual?.parts.find(({ gait }) => gait !== undefined)?.at[2]).toBeGreaterThan(0);
  expect(until(() => !prey.alive, 40)).toBe(true);
  // Its nose, 1.64 m ahead of its middle, stays outside of the prey's eyes.
  expect(flatDistance(bear.pos, prey.pos)).toBeGreaterThan(1.7);
});

test.each([
  ['walks away', 0, { moveY: 1 }],
  ['lies', 0.8, { crouch: true, prone: true }],
])('a bear kills prey that %s', async (_, yaw, input) => {
  const { world, player, step } = await createTestWorld();
  (world.mode as GameMode).game.npc.spawn({ role: 'bear', at: { x: 0, y: 0, z: player.pos.z + 8 } });
  player.yaw = yaw;
  Object.assign(player.input, input);
  step(13);
  expect(player.alive).toBe(false);
});

test.each([1.5, 4])('a bear paces before prey in a pen whose walls are %s m away', async (distance) => {
  const walls = [-distance, distance].flatMap((at) => [
    { type: 'block', position: [at, 0.6, 0], size: [0.2, 1.2, 2 * distance] },
    { type: 'block', position: [0, 0.6, at], size: [2 * distance, 1.2, 0.2] },
  ]);
  const { spawn, dummy, step } = await createNpcRound({ mapData: { objects: walls as never } });
  const bear = spawn('bear', 7, 5);
  const prey = dummy(0, 0);
  step(10);
  let walked = 0;
  for (let n = 0; n < 20; n++) {
    const from = bear.pos.clone();
    step(0.5);
    walked += bear.pos.distanceTo(from);
  }
  expect(walked).toBeGreaterThan(5);
  expect(prey.health).toBe(prey.maxHealth);
});

test('a hunter keeps the numbers of its role that its own profile leaves empty', async () => {
  const { spawn, dummy, until } = await createNpcRound();
  const profile: object = { scanEvery: undefined, sight: null };
  spawn('hostile', 0, 0, { brain: { profile }, loadout: ['shotgun'] });
  const prey = dummy(0, 40);
  expect(until(() => !prey.alive, 30)).toBe(true);
});

test('a hunter that is not to attack stays beside prey that jumps about', async () => {
  const { spawn, dummy, step, active } = await createNpcRound();
  const hunter = spawn('hostile', 0, 0, { ...RED, brain: { targeting: () => null } });
  const prey = dummy(0, -6);
  for (let n = 0; n < 480; n++) {
    prey.jump();
    step();
  }
  expect([active(hunter), hunter.pos.distanceTo(prey.pos) < 3]).toEqual(['npc.hunt', true]);
});

test('a soldier turns to an enemy who shoots behind its back, but not to a friend', async () => {
  const { spawn, dummy, step, until, game } = await createNpcRound();
  const brain = spawn('soldier', 0, 0, RED).brain as Brain;
  const deaf = spawn('soldier', 3, 0, { ...RED, brain: { profile: { hearing: 0 } } }).brain as Brain;
  const [friend, enemy] = [dummy(-6, 15, 'red'), dummy(6, 15)];
  for (const shooter of [friend, enemy]) game.equipment.give(shooter, 'rifle');
  step(0.4);
  expect([friend.attack(), brain.memory]).toEqual([true, undefined]);
  expect([enemy.attack(), brain.memory?.point.z, deaf.memory]).toEqual([true, 15, undefined]);
  expect(until(() => brain.target === enemy, 1)).toBe(true);
});

test('the guns of vehicles are heard, too', async () => {
  const { spawn, dummy, game, world } = await createNpcRound();
  const [soldier, civilian] = [spawn('soldier', 0, 0, RED), spawn('civilian', 20, 40)];
  const car = world.addVehicle('zembrick-vehicles.apc', 'blue', 0, new V(0, 0, 25)) as Vehicle;
  const gunner = dummy(6, 25);
  const seat = car.seats.find(({ weapons }) => weapons.length > 0)!;
  car.enter(gunner, seat);
  car.fire(seat, seat.weapons[0]!);
  expect((soldier.brain as Brain).memory?.point.z).toBeCloseTo(25, -1);
  expect(game.npc.state(civilian).afraid).toBe(true);
});

test('a soldier that is hit by an unseen attacker takes cover from it', async () => {
  const wall = { type: 'block', position: [7, 1.5, 2], size: [8, 3, 1] };
  const { spawn, dummy, until, world } = await createNpcRound({ mapData: { objects: [wall as never] } });
  const soldier = spawn('soldier', 0, 0, { ...RED, brain: { targeting: () => null } });
  const attacker = dummy(0, 30);
  soldier.damage(5, undefined, attacker);
  const isHidden = () => !world.lineOfSight(attacker.eyeWorld(new V()), soldier.eyeWorld(new V()));
  expect(until(() => isHidden() && soldier.threatPoint?.z === 30, 3)).toBe(true);
});

test('a medic finishes one patient before it turns to another that is as badly hurt', async () => {
  const { spawn, dummy, until } = await createNpcRound();
  const medic = spawn('soldier', 0, 0, { ...RED, loadout: ['smg', 'healTool'] });
  const patients = [dummy(6, 0, 'red'), dummy(-6, 0, 'red')];
  for (const patient of patients) patient.health = 20;
  const treated: unknown[] = [];
  until(() => {
    if (medic.treating && medic.treating !== treated.at(-1)) treated.push(medic.treating);
    return patients.every(({ health }) => health > 99);
  }, 30);
  expect(treated).toHaveLength(2);
});

test('a cowering civilian that becomes a soldier drops the pose', async () => {
  const { spawn, dummy, until, game } = await createNpcRound();
  const npc = spawn('civilian', 0, 0, { brain: { profile: { fleeDistance: [3, 4] } } });
  npc.damage(1, undefined, dummy(-10, 0));
  expect(until(() => npc.activity === 'cower', 5)).toBe(true);
  game.npc.assign(npc, 'soldier');
  expect(npc.activity).toBeUndefined();
});
