// Lists that players pick from with the number keys, which begin at 1 and end with 0.

/** The key for a zero-based list index; none if the keys run out. */
export const keyLabel = (position: number): string =>
  position < 9 ? String(position + 1) : position === 9 ? '0' : '';

/** The list index for a key code; −1 for any other key. */
export function keyIndex(code: string): number {
  const [, digit] = /^Digit(\d)$/.exec(code) ?? [];
  return digit === undefined ? -1 : (Number(digit) + 9) % 10;
}
