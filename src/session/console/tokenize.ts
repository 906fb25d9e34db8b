const LONGEST_LINE = 1024;
/** The command and its arguments. */
const MOST_WORDS = 33;
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are no text, and some of them command terminals.
const INVISIBLE = /[\u0000-\u0008\u000e-\u001f\u007f-\u009f]/g;

/** Splits a console line into the command and its arguments: quotes keep blanks, a backslash keeps any character. */
export function tokenize(line: unknown): string[] {
  if (typeof line !== 'string' || line.length > LONGEST_LINE) {
    throw new Error(`Command must be at most ${LONGEST_LINE} characters`);
  }
  const words: string[] = [];
  let word: string | undefined;
  let quote: string | undefined;
  let isEscaped = false;
  for (const character of line.replace(INVISIBLE, '').trim()) {
    if (isEscaped) {
      word = (word ?? '') + character;
      isEscaped = false;
    } else if (character === '\\') {
      word ??= '';
      isEscaped = true;
    } else if (quote) {
      if (character === quote) quote = undefined;
      else word = (word ?? '') + character;
    } else if (character === '"' || character === "'") {
      word ??= '';
      quote = character;
    } else if (!/\s/.test(character)) {
      word = (word ?? '') + character;
    } else if (word !== undefined) {
      words.push(word);
      word = undefined;
    }
  }
  if (quote || isEscaped) throw new Error('Unclosed quote or trailing escape');
  if (word !== undefined) words.push(word);
  if (words.length > MOST_WORDS) throw new Error(`At most ${MOST_WORDS - 1} command arguments`);
  return words;
}
