// Common predicates for validating untrusted values.

/** A number in [lo, hi]. */
export const isWithin = (value: unknown, lo: number, hi: number): value is number =>
  typeof value === 'number' && value >= lo && value <= hi;

/** An integer 0xRRGGBB colour. */
export const isColor = (value: unknown): value is number =>
  Number.isInteger(value) && isWithin(value, 0, 0xffffff);

/** Throws the message unless the condition holds. */
export function need(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}

/** Returns a function that spends `amount` of the limit. It throws the message once the limit is exceeded. */
export function workLimit(limit: number, message: string): (amount: number) => void {
  let left = limit;
  return (amount) => {
    left -= amount;
    need(left >= 0, message);
  };
}
