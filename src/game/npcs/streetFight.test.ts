import { expect, test, vi } from 'vitest';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { StreetFight } from './testing/streetFight.ts';

const SECONDS = 40;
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
  const fight = new StreetFight(world, 32, 20);
  const tracers = vi.spyOn(world.effects, 'shot');
  const jitter: string[] = [];
  for (let second = 0; second < SECONDS; second++) {
    fight.reinforce();
    const watched = [...fight.soldiers, ...fight.civilians].map((c) => [c, new Reversals(c)] as const);
    for (let n = 0; n < 60; n++) {
      step();
      for (const [c, reversals] of watched) if (c.alive) reversals.sample(c);
    }
    for (const [c, { turns, walks }] of watched) {
      if (Math.max(turns, walks) > MAX_REVERSALS)
        jitter.push(`${(c.brain as any).activeBehavior} ${turns > MAX_REVERSALS ? 'turns' : 'walks'}`);
    }
  }
  const shots = tracers.mock.calls;
  const intoWalls = shots.filter(
    ([from, to, surface]) => surface && surface !== 'blood' && from.distanceTo(to) < POINT_BLANK,
  );
  const count = (a) => a.reduce((m, k) => ({ ...m, [k]: (m[k] ?? 0) + 1 }), {});
  console.log(
    count(jitter),
    shots.length,
    count(intoWalls.map((s) => s[2])),
    count(shots.map((s) => s[2])),
    fight.deaths,
  );
  expect(fight.deaths).toBeGreaterThan(15);
  expect(jitter).toEqual([]);
  expect(intoWalls.length / shots.length).toBeLessThan(0.01);
}, 120_000);
