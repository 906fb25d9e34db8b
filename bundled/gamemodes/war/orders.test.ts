import { expect, it } from 'vitest';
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
