import { expect, onTestFinished, test, vi } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '../../characterEntity/character.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { FiringRange, WALL_Z } from '../testing/firingRange.ts';

test.each(['knife', 'bat', 'katana'] as const)(
  'a %s lands once, mid-swing, on the nearest in front',
  (id) => {
    const world = new FiringRange();
    const attacker = world.armed(id);
    const [, , , nearest] = [
      world.dummy(0, 1),
      world.dummy(1, 0),
      world.dummy(0.5, -2),
      world.dummy(0, -1.3),
    ];
    const [swings, hits, hurt] = [world.record('swing'), world.record('meleeHit'), world.record('hurt')];
    const { hitAt, swing, damage } = ITEMS[id];
    expect([attacker.attackAt(new V(0, 1, -5)), attacker.attack(), attacker.attack()]).toEqual([
      false,
      true,
      false,
    ]);
    world.pass(hitAt - 0.03);
    expect([swings.length, hits.length]).toEqual([1, 0]);
    world.pass(swing);
    expect(hits.map(({ target }) => target.id)).toEqual([nearest.id]);
    expect(hurt).toMatchObject([{ kind: 'melee', zone: 'thorax', amount: damage }]);
    expect(attacker.canAttack()).toBe(true);
  },
);

test.each<[end: string, act: (attacker: Character) => void]>([
  ['its weapon is dropped', ({ inv }) => inv.remove(inv.weapons.melee!)],
  ['the attacker sits down', (attacker) => attacker.setState('vehicle')],
])('a swing ends when %s', (_end, act) => {
  const world = new FiringRange();
  const attacker = world.armed('katana');
  world.dummy(0, -1.3);
  const hits = world.record('hurt');
  attacker.attack();
  world.pass(0.05);
  act(attacker);
  world.pass(1);
  expect([hits, attacker.swing]).toEqual([[], undefined]);
});

test('a swing hits the wall instead of the character behind it', () => {
  const world = new FiringRange();
  world.dummy(0, WALL_Z - 1.5);
  const [hits, effects] = [world.record('meleeHit'), world.record('effect')];
  world.armed('katana', { z: WALL_Z + 0.6 }).attack();
  world.pass(1);
  expect(hits).toEqual([]);
  expect(effects.map(({ args }) => (args[0] as V).z)).toEqual([expect.closeTo(WALL_Z)]);
});

test.each([
  ['reaches people at its feet', 0],
  ['doesn’t hit them through a roof', 1],
])('a giant %s', (_, roofs) => {
  const world = new SmallWorld(kitMap((kit) => roofs && kit.solid(0, -2, 2, 2, 0, 2.5, 3)));
  onTestFinished(() => world.dispose());
  world.state = 'play';
  world.packages.bodies.define('giant', { height: 4.5, eyeHeight: 4.1 });
  const giant = world.character(0, 0, 0, { team: 'red', bodyId: 'giant' });
  const victim = world.character(0, -1.7);
  giant.give('bat');
  giant.cooldown = 0;
  giant.attack();
  world.pass(1);
  expect(victim.health < victim.maxHealth).toBe(!roofs);
});

test('a swing strikes sparks from a vehicle', () => {
  const world = new FiringRange();
  const tank = world.tank(0, -4.8);
  const effects = world.record('effect');
  world.armed('bat').attack();
  world.pass(0.5);
  expect(effects.map(({ args }) => args[1])).toEqual(['metal']);
  expect(tank.health).toBe(1400);
});

test.each([
  ['pushes, damages and splinters a loose thing', { from: 0, crate: -1.3, hits: [ITEMS.bat.damage] }],
  ['doesn’t reach what is behind a wall', { from: WALL_Z + 0.4, crate: WALL_Z - 1.5, hits: [] }],
])('a swing %s', async (_, { from, crate, hits }) => {
  const world = await new FiringRange().withPhysics();
  const prop = world.physics!.addProp('crate', new V(0, 0, crate), 0);
  const hit = vi.spyOn(prop, 'hit');
  const effects = world.record('effect');
  const attacker = world.armed('bat', { z: from });
  world.pass(1);
  const before = prop.body.translation().z;
  attacker.faceToward(new V(0, 0.4, crate));
  attacker.attack();
  world.pass(0.5);
  expect(prop.body.translation().z < before - 0.01).toBe(hits.length > 0);
  expect(hit.mock.calls.map(([, , damage]) => damage)).toEqual(hits);
  expect(effects).toHaveLength(1);
});

test('a swing at a dead body draws blood once', () => {
  const world = new FiringRange();
  const attacker = world.armed('bat');
  world.dummy(0, -0.9).die();
  world.pass(5);
  const effects = world.record('effect');
  attacker.pitch = -1.2;
  attacker.attack();
  world.pass(1);
  expect(effects.map(({ args }) => args[1])).toEqual(['blood']);
});
