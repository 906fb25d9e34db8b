import { failureOf } from './reasonOf.ts';

interface JsonError {
  /** Counted from 1. */
  readonly line: number;
  readonly reason: string;
}

const STRINGS = /"(?:\\.|[^"\\])*"/g;

/** Finds the syntax error of a text that `JSON.parse` refuses, whose messages don't always name the place. */
export function jsonError(text: string): JsonError {
  const lines = text.split('\n');
  // Binary search for the first line that makes the text above it wrong instead of unfinished.
  let [line, last] = [1, lines.length];
  while (line < last) {
    const middle = (line + last) >> 1;
    if (isUnfinished(`${lines.slice(0, middle).join('\n')}\n`)) line = middle + 1;
    else last = middle;
  }
  const above = lines
    .slice(0, line - 1)
    .join('\n')
    .trimEnd();
  const message = failureOf(() => JSON.parse(text)) ?? '';
  const isCommaExtra = /,\s*[}\]]/.test(above.slice(-1) + lines[line - 1]?.replace(STRINGS, ''));
  return {
    line,
    reason: isCommaExtra
      ? 'No comma may stand before a closing bracket'
      : message
          .replace(/( in JSON)? at position.*|, (\.\.\.)?".*/s, '')
          .replace(/token '\s'/, 'end of the line'),
  };
}

function isUnfinished(text: string): boolean {
  const message = failureOf(() => JSON.parse(text)) ?? '';
  const [, position] = /at position (\d+)/.exec(message) ?? [];
  if (/^Un(expected token|terminated string)/.test(message)) return false;
  return position === undefined || Number(position) >= text.length;
}
