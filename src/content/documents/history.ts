// The undo history of a map document. It is immutable, so that forks of an editor can share it, and stores diffs instead
// of documents.
import { applyDifference, type Difference, difference } from './difference.ts';
import type { EditorCommand } from './editorCommand.ts';
import type { MapDocument } from './mapDocument.ts';

interface HistoryEntry {
  readonly command: EditorCommand;
  /** Undoes the command in `past`, and redoes it in `future`. */
  readonly patch: Difference | undefined;
}

export interface History {
  readonly document: MapDocument;
  /** The undo and redo stacks; the last entry is the next to apply. */
  readonly past: readonly HistoryEntry[];
  readonly future: readonly HistoryEntry[];
  /** Incremented by every commit, undo and redo. */
  readonly revision: number;
}

export const newHistory = (document: MapDocument): History => ({
  document,
  past: [],
  future: [],
  revision: 0,
});

/** Records the command that produced `next`, keeps at most `limit` undo entries and clears the redo stack. */
export function commitEdit(
  history: History,
  command: EditorCommand,
  next: MapDocument,
  limit: number,
): History {
  const entry = { command, patch: difference(next, history.document) };
  const past = [...history.past, entry].slice(-limit);
  return { document: next, past, future: [], revision: history.revision + 1 };
}

export function undoEdit(history: History): History {
  const { past, future, revision } = history;
  const entry = past.at(-1);
  if (!entry) return history;
  const { document, inverse } = applyEntry(history.document, entry);
  return { document, past: past.slice(0, -1), future: [...future, inverse], revision: revision + 1 };
}

export function redoEdit(history: History): History {
  const { past, future, revision } = history;
  const entry = future.at(-1);
  if (!entry) return history;
  const { document, inverse } = applyEntry(history.document, entry);
  return { document, past: [...past, inverse], future: future.slice(0, -1), revision: revision + 1 };
}

function applyEntry(current: MapDocument, { command, patch }: HistoryEntry) {
  const document = applyDifference(current, patch) as MapDocument;
  const inverse: HistoryEntry = { command, patch: difference(document, current) };
  return { document, inverse };
}
