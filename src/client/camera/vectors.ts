// Validation and conversion of the vectors and rotations exchanged with cameras.
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import { isBoundedList } from '#simulation/controls/boundedValues.ts';
import type { Rotation } from '#simulation/controls/cameraController.ts';

export function cameraVector(value: unknown): V {
  if (!isBoundedList(value, 3)) throw new Error('Invalid camera vector');
  return new V().fromArray(value);
}

export const toVectorTuple = ({ x, y, z }: V): Vector3Tuple => Object.freeze([x, y, z] as const);
export const toRotationTuple = ({ x, y, z, w }: Quaternion): Rotation => Object.freeze([x, y, z, w] as const);
