// A draft may hold anything where a number or a vector belongs. The page shows what it can; the validator names the rest.
import type { Vector3Tuple } from '#core/vector.ts';

/** NaN shows as an empty field. */
export const asNumber = (value: unknown): number => (typeof value === 'number' ? value : Number.NaN);

/** For values that dragging and fitting leave with many digits. */
export const asShortNumber = (value: unknown): number => Number(asNumber(value).toPrecision(6));

export function asTuple(value: unknown, fallback: Vector3Tuple = [0, 0, 0]): Vector3Tuple {
  const part = (axis: 0 | 1 | 2): number =>
    Array.isArray(value) && typeof value[axis] === 'number' ? value[axis] : fallback[axis];
  return [part(0), part(1), part(2)];
}

export const scaled = ([x, y, z]: Vector3Tuple, factor: number): Vector3Tuple => [
  x * factor,
  y * factor,
  z * factor,
];
