import { expect, test, vi } from 'vitest';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { StreetFight } from './testing/streetFight.ts';

const SECONDS = 30;
/** A shot that ends in a wall this near, in metres, looks like a mistake. */
const POINT_BLANK = 2.5;
/** Reversing more often than this within a second is jitter. */
const MAX_REVERSALS = 4;

/** Counts how often a character reverses its turning or its walking. */
class Reversals {
  turns = 0;
  walks = 0;
  #yaw: number;
  #turn = 0;
  readonly #velocity = new V();

  constructor({ yaw }: Character) {
    this.#yaw = yaw;
  }

  sample({ yaw, moveVel }: Character): void {
    const turn = wrapAngle(yaw - this.#yaw);
    this.#yaw = yaw;
    if (Math.abs(turn) > 0.3) {
      if (turn * this.#turn < 0 || Math.abs(turn) > 2.5) this.turns++;
      this.#turn = turn;
    }
    if (moveVel.length() < 0.5) return;
    if (moveVel.dot(this.#velocity) < 0) this.walks++;
    this.#velocity.copy(moveVel);
  }
}

test('in a street fight, NPCs neither jitter nor fire into walls', async () => {
  const { world, step } = await createTestWorld({ map: 'city' });
  const fight = new StreetFight(world, 32, 10);
  const tracers = vi.spyOn(world.effects, 'shot');
  let jitterSeconds = 0;
  for (let second = 0; second < SECONDS; second++) {
    fight.reinforce();
    const watched = [...fight.soldiers, ...fight.civilians].map((c) => [c, new Reversals(c)] as const);
    for (let n = 0; n < 60; n++) {
      step();
      for (const [c, reversals] of watched) if (c.alive) reversals.sample(c);
    }
    jitterSeconds += watched.filter(([, { turns, walks }]) => Math.max(turns, walks) > MAX_REVERSALS).length;
  }
  const shots = tracers.mock.calls;
  const intoWalls = shots.filter(
    ([from, to, surface]) => surface && surface !== 'blood' && from.distanceTo(to) < POINT_BLANK,
  );
  expect(fight.deaths).toBeGreaterThan(15);
  // Of some 1,200 NPC-seconds. Being jostled in a crowd accounts for the odd one.
  expect(jitterSeconds).toBeLessThan(4);
  expect(intoWalls.length / shots.length).toBeLessThan(0.005);
});
