/** Why a step can't be undone now. */
export interface Refusal {
  readonly reason: string;
  /** Whether only others can change that. The next undo skips such a step. */
  readonly isLasting?: boolean;
}

/** "spawn": the mode must remove the entity. "blocked": the step can't be undone now, and stays in the history. */
export type UndoResult =
  | { readonly kind: 'edit' }
  | ({ readonly kind: 'blocked' } & Refusal)
  | { readonly kind: 'spawn'; readonly entity: object };

/** Undoes one step. Returns undefined if its subject no longer exists. */
export type UndoEntry = () => UndoResult | undefined;

const MAX_UNDO_STEPS = 128;

export function pushEntry(history: UndoEntry[], entry: UndoEntry): void {
  if (history.push(entry) > MAX_UNDO_STEPS) history.shift();
}

/**
 * Undoes the newest step whose subject still exists. `lastRefusal` is the reason if the last undo ended with a lasting
 * refusal: the steps that it applies to are dropped, since nothing before them could be undone otherwise.
 */
export function undoNewest(history: UndoEntry[], lastRefusal?: string): UndoResult | undefined {
  for (let entry = history.pop(); entry; entry = history.pop()) {
    const result = entry();
    if (result?.kind === 'blocked') {
      if (result.isLasting && result.reason === lastRefusal) continue;
      history.push(entry);
    }
    if (result) return result;
  }
  return undefined;
}

export interface Edit {
  exists(): boolean;
  /** Undefined if it can be undone now. */
  refusal(): Refusal | undefined;
  revert(): void;
}

export const editEntry =
  ({ exists, refusal, revert }: Edit): UndoEntry =>
  () => {
    if (!exists()) return undefined;
    const refused = refusal();
    if (refused) return { kind: 'blocked', ...refused };
    revert();
    return { kind: 'edit' };
  };
