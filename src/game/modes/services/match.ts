import { isRecord } from '#core/plainData.ts';
import type { Participant } from '../../world/participant.ts';
import type { RoundResult } from '../../world/runningMode.ts';
import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

/** How the round ends. */
export interface MatchServices {
  /** Missing until the round is decided. */
  readonly result: RoundResult | undefined;
  /** A text or a number that the mode named, or who or what else has won. */
  readonly winner: string | number | Winner | undefined;
  /** Whether it is decided. */
  readonly ended: boolean;
  /** Decides the round, which is over a moment later. Only the first decision counts. */
  finish(result: RoundResult, winner?: unknown): void;
  /** Who controls somebody; nobody, for a character of the game. */
  participantOf(actor: Somebody): Participant | undefined;
}

export interface Winner {
  readonly id: unknown;
  readonly label?: string;
}

const RESULTS: readonly unknown[] = ['win', 'lose', 'draw', 'over'] satisfies RoundResult[];

export const matchFamily = ({ world, active, actor }: ServiceContext): MatchServices =>
  Object.freeze<MatchServices>({
    get result() {
      active();
      return world.result ?? undefined;
    },
    get winner() {
      active();
      return describe(world.winner);
    },
    get ended() {
      active();
      return world.result !== null;
    },
    finish(result, winner) {
      active();
      if (!RESULTS.includes(result)) throw new Error('Invalid round result');
      world.endMatch(result, winner);
    },
    participantOf: (who) => world.participantOf(actor(who)),
  });

function describe(winner: unknown): MatchServices['winner'] {
  if (typeof winner === 'string' || typeof winner === 'number') return winner;
  if (!isRecord(winner)) return undefined;
  const { id, label, name, def } = winner;
  const shown = label ?? name ?? (isRecord(def) ? def.name : undefined);
  return { id, ...(typeof shown === 'string' && { label: shown }) };
}
