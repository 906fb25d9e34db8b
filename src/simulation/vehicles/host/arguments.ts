// Validation of what controllers pass in.
import { isWithin } from '#core/checks.ts';
import type { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';

const MAX_MAGNITUDE = 1e6;
const MIN_ROTATION_LENGTH = 1e-8;

export const isBounded = (value: unknown): value is number => isWithin(value, -MAX_MAGNITUDE, MAX_MAGNITUDE);

export function readVector(value: unknown, out: V): V {
  if (Array.isArray(value) && value.length === 3) {
    const [x, y, z]: unknown[] = value;
    if (isBounded(x) && isBounded(y) && isBounded(z)) return out.set(x, y, z);
  }
  throw new Error('Invalid vehicle vector');
}

/** Writes the normalised rotation. */
export function readRotation(value: unknown, out: Quaternion): Quaternion {
  if (Array.isArray(value) && value.length === 4) {
    const [x, y, z, w]: unknown[] = value;
    const areNumbers = isBounded(x) && isBounded(y) && isBounded(z) && isBounded(w);
    if (areNumbers && out.set(x, y, z, w).length() >= MIN_ROTATION_LENGTH) return out.normalize();
  }
  throw new Error('Invalid vehicle rotation');
}
