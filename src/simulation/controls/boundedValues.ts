// Checks for the vectors and rotations that movement, camera and vehicle controllers pass in.
import { isWithin } from '#core/checks.ts';

const MAX_MAGNITUDE = 1e6;

export const isBounded = (value: unknown): value is number => isWithin(value, -MAX_MAGNITUDE, MAX_MAGNITUDE);

export function isBoundedList(value: unknown, length: number): value is number[] {
  if (!Array.isArray(value) || value.length !== length) return false;
  // Not `every`, which skips the holes of a sparse array.
  for (let index = 0; index < length; index++) if (!isBounded(value[index])) return false;
  return true;
}
