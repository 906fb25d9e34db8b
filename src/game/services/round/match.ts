import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { Participant } from '#game/world/participant.ts';
import type { RoundResult } from '#game/world/rounds/runningMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The outcome of the round. */
export interface MatchServices {
  /** Undefined until the round is decided. */
  readonly result: RoundResult | undefined;
  /** The string or number that the mode passed, or a summary of the winning entity. */
  readonly winner: string | number | Winner | undefined;
  /** Whether the round is decided. */
  readonly ended: boolean;
  /**
   * Decides the round, which ends after a short delay. Only the first call counts. Everybody reads this result, unless
   * the mode's `resultFor` gives them another.
   */
  finish(result: RoundResult, winner?: unknown): void;
  /** The participant controlling a character; undefined for an NPC, and for a killer that is missing or gone. */
  participantOf(actor: ActorRef | null | undefined): Participant | undefined;
}

export interface Winner {
  readonly id: unknown;
  readonly label?: string;
}

const RESULTS: readonly unknown[] = ['win', 'lose', 'draw', 'over'] satisfies RoundResult[];

export const createMatchServices = ({ world, active, actor }: ServiceContext): MatchServices =>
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
      assert(RESULTS.includes(result), 'Invalid round result', `use ${RESULTS.join(', ')}`);
      world.endMatch(result, winner);
    },
    participantOf(who) {
      active();
      // An accident has no killer, and others may have left or respawned since their hit.
      if (!who || (who as Partial<Character>).removed) return undefined;
      return world.participantOf(actor(who));
    },
  });

function describe(winner: unknown): MatchServices['winner'] {
  if (typeof winner === 'string' || typeof winner === 'number') return winner;
  if (!isRecord(winner)) return undefined;
  const { id, label, name, def } = winner;
  const shown = label ?? name ?? (isRecord(def) ? def.name : undefined);
  return { id, ...(typeof shown === 'string' && { label: shown }) };
}
