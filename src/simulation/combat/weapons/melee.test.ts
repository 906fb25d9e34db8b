import { expect, test } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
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

test('a swing pushes a loose prop', async () => {
  const world = await new FiringRange().withPhysics();
  const crate = world.physics?.addProp('crate', new V(0, 0, -1.3), 0);
  const attacker = world.armed('bat');
  world.pass(1);
  const before = crate?.body.translation().z ?? 0;
  attacker.faceToward(new V(0, 0.4, -1.3));
  attacker.attack();
  world.pass(1);
  expect(crate?.body.translation().z).toBeLessThan(before - 0.01);
});
