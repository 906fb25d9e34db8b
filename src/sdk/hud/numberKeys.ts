// Lists that players pick from with the number keys, which begin at 1 and end with 0.

/** The key for a place in a list, counted from 0; nothing where there are no more keys. */
export const keyLabel = (position: number): string =>
  position < 9 ? String(position + 1) : position === 9 ? '0' : '';

/** The place in a list for the code of a key; −1 for any other key. */
export function keyIndex(code: string): number {
  const [, digit] = /^Digit(\d)$/.exec(code) ?? [];
  return digit === undefined ? -1 : (Number(digit) + 9) % 10;
}
