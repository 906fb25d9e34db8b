/** "spawn": the mode must remove the entity. "blocked": the step can't be undone now, and stays in the history. */
export type UndoResult =
  | { readonly kind: 'edit' }
  | { readonly kind: 'blocked'; readonly reason: string }
  | { readonly kind: 'spawn'; readonly entity: object };

/** Undoes one step. Returns undefined if its subject no longer exists. */
export type UndoEntry = () => UndoResult | undefined;

const MAX_UNDO_STEPS = 128;

export function pushEntry(history: UndoEntry[], entry: UndoEntry): void {
  if (history.push(entry) > MAX_UNDO_STEPS) history.shift();
}

/** Undoes the newest step whose subject still exists. */
export function undoNewest(history: UndoEntry[]): UndoResult | undefined {
  for (let entry = history.pop(); entry; entry = history.pop()) {
    const result = entry();
    if (result?.kind === 'blocked') history.push(entry);
    if (result) return result;
  }
  return undefined;
}

export interface Edit {
  exists(): boolean;
  /** Why it can't be undone now; empty if it can. */
  refusal(): string;
  revert(): void;
}

export const editEntry =
  ({ exists, refusal, revert }: Edit): UndoEntry =>
  () => {
    if (!exists()) return undefined;
    const reason = refusal();
    if (reason) return { kind: 'blocked', reason };
    revert();
    return { kind: 'edit' };
  };
