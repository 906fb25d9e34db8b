import { tokenize } from '#session/console/tokenize.ts';
import { readSaved, STORAGE_PREFIX, save } from '../../settings/storage.ts';

const HISTORY_KEY = `${STORAGE_PREFIX}console.history.v1`;
const MAX_HISTORY_LINES = 100;
export const MAX_LINE_LENGTH = 1024;

export type HistoryStorage = Pick<Storage, 'getItem' | 'setItem'>;

/** The words of a line; none if it can't be tokenized. */
export function wordsOf(line: string): readonly string[] {
  try {
    return tokenize(line);
  } catch {
    return [];
  }
}

/** Such a line holds a password: it is masked, and never stored. */
export const isAuthLine = (line: string): boolean =>
  /^\s*auth(?:\s|$)/i.test(line) || wordsOf(line)[0]?.toLowerCase() === 'auth';

export function loadHistory(storage?: HistoryStorage): readonly string[] {
  const saved = readSaved(HISTORY_KEY, [], storage);
  if (!Array.isArray(saved)) return [];
  return saved
    .filter((line) => typeof line === 'string' && line.length <= MAX_LINE_LENGTH && !isAuthLine(line))
    .slice(-MAX_HISTORY_LINES);
}

const append = (history: readonly string[], line: string): readonly string[] =>
  [...history.filter((earlier) => earlier !== line), line].slice(-MAX_HISTORY_LINES);

/** Returns the history with `line` moved to its end. The saved one may also have lines from other windows. */
export function remember(
  history: readonly string[],
  line: string,
  storage?: HistoryStorage,
): readonly string[] {
  if (isAuthLine(line)) return history;
  save(HISTORY_KEY, append(loadHistory(storage), line), storage);
  return append(history, line);
}
