// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must go.
const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f]/g;

/** What people write, as everybody may see it: one line, free of control characters and of limited length. */
export const plainText = (value: unknown, longest: number): string =>
  cutText(textOf(value).replace(CONTROL_CHARACTERS, '').trim(), longest);

/** Guests hand in anything: only what reads as text becomes text. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : '';

/** The beginning of a text, without half a character at the end. */
export const cutText = (text: string, longest: number): string =>
  text.length <= longest ? text : text.slice(0, longest).replace(/[\ud800-\udbff]$/, '');

const LONGEST_QUOTE = 100;

/** Something from outside, as a sentence about it quotes it. */
export const quoted = (value: unknown): string =>
  `"${plainText(value, LONGEST_QUOTE) || (typeof value === 'string' ? '' : typeof value)}"`;
