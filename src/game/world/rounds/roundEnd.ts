import type { WorldState } from '../step/stepHooks.ts';
import type { RoundState } from './roundState.ts';
import type { RoundResult } from './runningMode.ts';

/** Play continues this long after the round is decided. */
const END_DELAY_SECONDS = 2.6;

export interface EndingWorld extends RoundState {
  state: WorldState;
  /** Called when the round is over. */
  readonly onEnd: (result: RoundResult, winner: unknown) => void;
}

/** Only the first decision of a round counts. */
export function decideRound(round: RoundState, result: RoundResult, winner: unknown): void {
  if (round.result !== null) return;
  round.result = result;
  round.winner = winner;
  round.endTimer = END_DELAY_SECONDS;
}

/** Counts down the end timer, once per step and only while playing. */
export function checkEnd(world: EndingWorld, dt: number): void {
  const { result, winner, guard } = world;
  if (world.state !== 'play' || world.endTimer < 0 || result === null) return;
  world.endTimer -= dt;
  if (world.endTimer > 0) return;
  world.endTimer = -1;
  world.state = 'over';
  guard.run('The onEnd callback', () => world.onEnd(result, winner), undefined);
}
