// A draft may hold anything where a number or a vector belongs. The page shows what it can; the validator names the rest.
import { type MutableVector3Tuple, perAxis, type Vector3Tuple } from '#core/vector.ts';

/** By default NaN, which shows as an empty field. */
export const numberOf = (value: unknown, fallback = Number.NaN): number =>
  typeof value === 'number' ? value : fallback;

export function tupleOf(value: unknown, fallback: Vector3Tuple = [0, 0, 0]): MutableVector3Tuple {
  const parts: readonly unknown[] = Array.isArray(value) ? value : [];
  return perAxis((axis) => numberOf(parts[axis], fallback[axis]));
}
