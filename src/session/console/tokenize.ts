const MAX_LINE_LENGTH = 1024;
/** The command name plus its arguments. */
const MAX_TOKENS = 33;
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are no text, and some of them command terminals.
const INVISIBLE = /[\u0000-\u0008\u000e-\u001f\u007f-\u009f]/g;

/**
 * Splits a console line into the command and its arguments. Quotes preserve whitespace; a backslash escapes any
 * character.
 */
export function tokenize(line: unknown): string[] {
  if (typeof line !== 'string' || line.length > MAX_LINE_LENGTH) {
    throw new Error(`Command must be at most ${MAX_LINE_LENGTH} characters`);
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
  if (words.length > MAX_TOKENS) throw new Error(`At most ${MAX_TOKENS - 1} command arguments`);
  return words;
}
