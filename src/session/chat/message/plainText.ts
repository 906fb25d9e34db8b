import { visibleText } from '#core/visibleText.ts';

/** Sanitises user text: one trimmed line, without invisible characters, of limited length. */
export const plainText = (value: unknown, maxLength: number): string =>
  truncateText(visibleText(scalarText(value)).trim(), maxLength);

/** Converts untrusted input to text: strings, numbers and booleans only; anything else becomes empty. */
export const scalarText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : '';

/** Truncates without splitting a surrogate pair. */
export const truncateText = (text: string, maxLength: number): string =>
  text.length <= maxLength ? text : text.slice(0, maxLength).replace(/[\ud800-\udbff]$/, '');

const MAX_QUOTE_LENGTH = 100;

/** Quotes an untrusted value for an error message. */
export const quoted = (value: unknown): string =>
  `"${plainText(value, MAX_QUOTE_LENGTH) || (typeof value === 'string' ? '' : typeof value)}"`;
