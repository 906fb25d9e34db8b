// Utility AI: every step, the behaviours are scored and the best one that is able to act runs. The stock behaviours are
// in the bundled package `npc` (`bundled/packages/npc/`), which registers them as any package can.
import { assert } from '#core/checks.ts';
import type { NpcBehavior } from '../../roles/behavior.ts';

type CandidateStatus = 'running' | 'declined' | 'lower priority';
export type Candidate = [score: number, behavior: NpcBehavior, status: CandidateStatus];

export interface BehaviorInspection {
  readonly id: string;
  readonly weight: number;
  /** The last weighted score; 0 if it was no candidate. */
  readonly score: number;
  readonly status: CandidateStatus | 'disabled' | 'ineligible';
}

/** The brain, as far as selection needs it. Behaviours receive the whole. */
export interface BehaviorOwner {
  readonly roleId: string;
  readonly ctx: unknown;
  readonly behaviors: readonly NpcBehavior[];
  readonly weights: Readonly<Record<string, number>>;
  /** A record for each of `behaviors`, reused by every step. */
  readonly candidates: readonly Candidate[];
  readonly scores: Candidate[];
  readonly released: boolean;
  active: NpcBehavior | undefined;
  preparingBehavior: boolean;
  leaveBehavior(reason: string): void;
  /** Stops the route and the input that a declining behaviour may have left. */
  halt(): void;
  /** Returns a hook's result, after making sure that a rejected promise is logged. */
  watch<Result>(result: Result): Result;
}

/** Fills `scores` with the applicable behaviours, best first. Of equal scores, the earlier behaviour comes first. */
export function scoreBehaviors(brain: BehaviorOwner): void {
  const { scores, ctx } = brain;
  brain.preparingBehavior = true;
  try {
    for (const candidate of brain.candidates) {
      const behavior = candidate[1];
      const weight = brain.weights[behavior.id] ?? 1;
      if (weight === 0) continue;
      const score = brain.watch(behavior.score(brain, ctx)) * weight;
      if (!Number.isFinite(score)) {
        throw new Error(`NPC role ${brain.roleId}: behavior ${behavior.id} returned a nonfinite score`);
      }
      if (score <= 0) continue;
      candidate[0] = score;
      candidate[2] = 'lower priority';
      insertSorted(scores, candidate);
    }
  } finally {
    brain.preparingBehavior = false;
  }
}

function insertSorted(scores: Candidate[], candidate: Candidate): void {
  let index = scores.push(candidate) - 1;
  for (let before = scores[index - 1]; before && before[0] < candidate[0]; before = scores[index - 1]) {
    scores[index--] = before;
  }
  scores[index] = candidate;
}

/** Runs the first candidate that doesn't decline. Any hook may release the brain, which ends the step. */
export function runBestBehavior(brain: BehaviorOwner, dt: number): void {
  const { ctx } = brain;
  for (const candidate of brain.scores) {
    const behavior = candidate[1];
    const isReady = prepare(brain, behavior);
    if (brain.released) return;
    if (!isReady) {
      candidate[2] = 'declined';
      continue;
    }
    if (behavior !== brain.active) {
      brain.leaveBehavior('interrupted');
      if (brain.released) return;
      brain.active = behavior;
      brain.watch(behavior.enter?.(brain, ctx));
      if (brain.released) return;
    }
    const hasRun = brain.watch(behavior.run(brain, dt, ctx)) !== false;
    candidate[2] = hasRun ? 'running' : 'declined';
    if (hasRun || brain.released) return;
    brain.leaveBehavior('declined');
    brain.halt();
  }
  brain.leaveBehavior('no eligible behavior');
}

function prepare(brain: BehaviorOwner, behavior: NpcBehavior): boolean {
  if (!behavior.prepare) return true;
  brain.preparingBehavior = true;
  try {
    const isReady = brain.watch(behavior.prepare(brain, brain.ctx));
    assert(typeof isReady === 'boolean', 'Behavior prepare must return a boolean');
    return isReady;
  } finally {
    brain.preparingBehavior = false;
  }
}

/** Describes every behaviour's part in the last decision, best first. */
export const inspectBehaviors = ({ behaviors, weights, scores }: BehaviorOwner): BehaviorInspection[] =>
  behaviors
    .map((behavior): BehaviorInspection => {
      const weight = weights[behavior.id] ?? 1;
      const [score = 0, , status] = scores.find((candidate) => candidate[1] === behavior) ?? [];
      return { id: behavior.id, weight, score, status: status ?? (weight === 0 ? 'disabled' : 'ineligible') };
    })
    .sort((a, b) => b.score - a.score);
