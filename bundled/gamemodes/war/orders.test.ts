import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { ModeBehavior } from '#game/services/npcs/attachOptions.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { behaviorsFor } from './orders.js';

interface Boarding {
  prepare(agent: object): boolean;
  run(agent: object): boolean;
}

it('leaves out a vehicle that a crew can not get to, and tries it again later', () => {
  const tank = { pos: { x: 20, y: 0, z: 0 } };
  const war = {
    game: { vehicles: { enter: () => false } },
    motorPool: {
      nearestOpenSeat: (...[, , , suits]: [string, object, number, (vehicle: object) => boolean]) =>
        suits(tank) ? tank : undefined,
    },
  };
  const boarding = behaviorsFor(war, { squad: {}, isCrew: true }).at(-1) as unknown as Boarding;
  const agent = {
    actor: { team: 'red' },
    position: { x: 0, y: 0, z: 0 },
    time: 5,
    dt: 0.1,
    navigation: { waiting: false, failed: false },
    moveTo: () => true,
  };
  expect([boarding.prepare(agent), boarding.run(agent)]).toEqual([true, true]);
  agent.navigation.failed = true;
  expect([boarding.run(agent), boarding.prepare(agent)]).toEqual([false, false]);
  agent.time = 40;
  expect(boarding.prepare(agent)).toBe(true);
});

it.each([
  { players: ['red'], dedicated: true, isTaken: false },
  { players: ['blue'], dedicated: true, isTaken: true },
  { players: [], dedicated: true, isTaken: false },
  { players: [], dedicated: false, isTaken: true },
])('leaves helicopters to players, also to the first on a server: %o', ({ players, dedicated, isTaken }) => {
  const heli = { kind: 'heli' };
  const war = {
    participants: players,
    countOf: ({ id }: { id: string }) => players.filter((side) => side === id).length,
    game: { dedicated },
    motorPool: {
      nearestOpenSeat: (...[, , , suits]: [string, object, number, (vehicle: object) => boolean]) =>
        suits(heli) ? heli : undefined,
    },
  };
  const boarding = behaviorsFor(war, { squad: {}, isCrew: true }).at(-1) as unknown as Boarding;
  expect(boarding.prepare({ actor: { team: 'red' }, position: {}, time: 0 })).toBe(isTaken);
});

it('sends some of the soldiers that take a place up to its lookouts', () => {
  const objective = { pos: { x: 0, y: 2, z: 0 }, contains: ({ x }: { x: number }) => x < 16 };
  const [ground, terrace, elsewhere] = [
    { x: 4, y: 2, z: 0 },
    { x: 3, y: 5, z: 0 },
    { x: 90, y: 5, z: 0 },
  ];
  const chances: number[] = [];
  const game = {
    map: { places: () => [elsewhere, terrace] },
    random: () => chances.shift() ?? 0,
    spawn: { spread: () => ground },
  };
  const goals: object[] = [];
  const agent = {
    position: { x: 60, y: 2, z: 0 },
    navigation: { failed: false },
    stop: () => {},
    readyWeapon: () => {},
    moveTo: (goal: object) => goals.push(goal),
  };
  for (const chance of [0, 0.9]) {
    chances.splice(0, chances.length, chance);
    const [hold] = behaviorsFor({ game }, { squad: { objective }, isCrew: false }) as unknown as Boarding[];
    hold?.run(agent);
  }
  expect(goals).toEqual([terrace, ground]);
});

it('goes on advancing for a while after losing sight of the enemy', () => {
  const objective = { pos: { x: 90, y: 0, z: 0 }, contains: () => false };
  const advance = behaviorsFor({}, { squad: { objective }, isCrew: false }).find(
    ({ id }) => id === 'war.press-on',
  ) as unknown as { score(agent: object): number; run(agent: object): void; exit(): void };
  const unseen = { position: { x: 0, y: 0, z: 0 }, weaponRange: 80, moveTo: () => true, engage: () => false };
  const seen = { ...unseen, targetPosition: { x: 70, y: 0, z: 0 } };
  const isAdvancing = (agent: object, time: number): boolean => {
    const goesOn = advance.score({ ...agent, time }) > 30;
    if (goesOn) advance.run({ ...agent, time });
    return goesOn;
  };
  expect([isAdvancing(unseen, 0), isAdvancing(seen, 1), isAdvancing(unseen, 4)]).toEqual([false, true, true]);
  expect(isAdvancing(unseen, 7)).toBe(false);
  expect(isAdvancing(seen, 8)).toBe(true);
  advance.exit();
  expect(isAdvancing(unseen, 9)).toBe(false);
});

it('sends a soldier on to his post who has been called to a point beside it', async () => {
  const { world, step } = await createTestWorld();
  const { npc } = (world.mode as GameMode).game;
  const post = new V(0, 0, 0);
  const game = { map: { places: () => [] }, random: () => 0.9, spawn: { spread: () => post } };
  const squad = { objective: { pos: post, contains: () => true } };
  const soldier = npc.spawn({ role: 'soldier', team: 'red', at: new V(12, 0, 0) });
  const errand: ModeBehavior = {
    id: 'test.errand',
    score: ({ time }) => (time > 1 && time < 1.5 ? 99 : 0),
    run: (agent) => void agent.moveTo({ x: 3, y: 0, z: 0 }, { repath: 1 }),
  };
  npc.attach(soldier, 'soldier', {
    behaviors: [...(behaviorsFor({ game }, { squad, isCrew: false }) as ModeBehavior[]), errand],
  });
  step(8);
  expect(soldier.pos.distanceTo(post)).toBeLessThan(1.6);
});
