// Common predicates for validating untrusted values.
import type { Vector3Tuple } from './vector.ts';

export const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

/** A number in [lo, hi]. */
export const isWithin = (value: unknown, lo: number, hi: number): value is number =>
  typeof value === 'number' && value >= lo && value <= hi;

/** An array of exactly `length` numbers in [lo, hi]; by default, any finite numbers. */
export function isNumberList(
  value: unknown,
  length: number,
  lo = -Number.MAX_VALUE,
  hi = Number.MAX_VALUE,
): value is number[] {
  if (!Array.isArray(value) || value.length !== length) return false;
  // Not `every`, which skips the holes of a sparse array.
  for (let index = 0; index < length; index++) if (!isWithin(value[index], lo, hi)) return false;
  return true;
}

export const isVector3Tuple = (value: unknown, lo?: number, hi?: number): value is Vector3Tuple =>
  isNumberList(value, 3, lo, hi);

/** An integer 0xRRGGBB colour. */
export const isColor = (value: unknown): value is number =>
  Number.isInteger(value) && isWithin(value, 0, 0xffffff);

/** Throws the message unless the condition holds. `detail` says what exactly is wrong; only package authors read it. */
export function assert(condition: unknown, message: string, detail?: string): asserts condition {
  if (!condition) throw new Error(message, detail === undefined ? undefined : { cause: detail });
}

/** Returns a function that spends `amount` of the limit. It throws the message once the limit is exceeded. */
export function workLimit(limit: number, message: string): (amount: number) => void {
  let left = limit;
  return (amount) => {
    left -= amount;
    assert(left >= 0, message);
  };
}
