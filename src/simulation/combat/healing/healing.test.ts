import { expect, test, vi } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { FiringRange } from '../testing/firingRange.ts';

const DEGREES = Math.PI / 180;

function ward() {
  const world = new FiringRange();
  const medic = world.armed('healTool');
  const wounded = (x: number, z: number, health = 50) =>
    Object.assign(world.character(x, z, 0, { team: 'red' }), { health });
  const mode = { onHeal: vi.fn(), onResupply: vi.fn(), regenAbove: 1 };
  world.mode = mode;
  return { world, medic, wounded, mode };
}

test.each<[string, Partial<Character>, Partial<Character>, boolean]>([
  ['looking 40° away', { yaw: 40 * DEGREES }, {}, true],
  ['looking 50° away', { yaw: 50 * DEGREES }, {}, false],
  ['sprinting', { sprinting: true }, {}, false],
  ['without the tool in hand', { held: 'rocks' }, {}, false],
  ['an enemy', {}, { team: 'blue' }, false],
  ['a healthy teammate', {}, { health: 100 }, false],
  ['a swimmer', {}, { state: 'swim' }, false],
  ['head to head, both lying', { prone: 1 }, { prone: 1, yaw: Math.PI, pos: new V(0, 0, -1.6) }, true],
])('treating: %s', (_name, medicState, patientState, expected) => {
  const { world, medic, wounded } = ward();
  const patient = Object.assign(wounded(0, -2.5), patientState);
  expect(world.healing.canTreat(Object.assign(medic, medicState), patient)).toBe(expected);
});

test.each([true, false])(
  'a player treats the nearest, an NPC its chosen patient (player: %s)',
  (isPlayer) => {
    const { world, medic, wounded, mode } = ward();
    const [chosen, nearest] = [wounded(0, -2.4, 95), wounded(0, -1.2, 95)];
    if (isPlayer) world.setPlayer(medic, { update: () => {} });
    medic.treating = chosen;
    medic.input.useTool = true;
    world.pass(0.1);
    expect(medic.healingTarget).toBe(isPlayer ? nearest : chosen);
    world.pass(0.2);
    expect(medic.healingTarget?.health).toBeCloseTo(99.5);
    medic.input.useTool = false;
    world.pass(1);
    expect(mode.onHeal.mock.calls.reduce((sum, call) => sum + call[2], 0)).toBeCloseTo(4.5);
    expect([medic.healingTarget, nearest.healedT, chosen.healedT]).toEqual([undefined, 0, 0]);
  },
);

test('the heal ability reaches teammates nearby, only while the round is playing', () => {
  const { world, wounded } = ward();
  const [holder, near, almostWell, far] = [wounded(9, 0), wounded(11, 0), wounded(7, 0, 99), wounded(15, 0)];
  holder.roleDef = { abilities: { heal: { radius: 5, rate: 10 }, resupply: false, shop: {} } };
  world.pass(1);
  world.state = 'over';
  world.pass(1);
  expect([holder, near, almostWell, far].map(({ health }) => Math.round(health))).toEqual([50, 60, 100, 50]);
});

test('the resupply ability hands out magazines periodically, where there is room', () => {
  const { world, mode } = ward();
  const [holder, teammate] = [world.armed('glock', { x: 9 }), world.armed('glock', { x: 11 })];
  world.character(7, 0, 0, { team: 'red' }).give('glock');
  holder.roleDef = { abilities: { resupply: { radius: 5, every: 10, magazines: 2 } } };
  world.pass(20, 0.1);
  expect([holder.reserveFor(), teammate.reserveFor()]).toEqual([60, 60]);
  expect(mode.onResupply.mock.calls.map(([, receiver]) => receiver.id)).toEqual([teammate.id, teammate.id]);
});
