// Validation of what controllers pass in.
import type { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import { isBoundedList } from '../../controls/boundedValues.ts';

const MIN_ROTATION_LENGTH = 1e-8;

export function readVector(value: unknown, out: V): V {
  if (!isBoundedList(value, 3)) throw new Error('Invalid vehicle vector');
  return out.fromArray(value);
}

/** Writes the normalised rotation. */
export function readRotation(value: unknown, out: Quaternion): Quaternion {
  if (!isBoundedList(value, 4) || out.fromArray(value).length() < MIN_ROTATION_LENGTH) {
    throw new Error('Invalid vehicle rotation');
  }
  return out.normalize();
}
