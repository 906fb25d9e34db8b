// Conversions between a project's vector tuples and vectors and quaternions.
import { Euler, Quaternion } from 'three';
import { assert, isVector3Tuple } from '#core/checks.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';

/** Throws unless the value is three finite numbers; `label` starts the message. */
export function vectorOf(value: unknown, label: string): V {
  assert(isVector3Tuple(value), `${label} needs three finite coordinates`);
  return new V().fromArray(value);
}

export const quaternionOf = (angles: unknown, label: string): Quaternion =>
  new Quaternion().setFromEuler(new Euler().setFromVector3(vectorOf(angles, label)));

export function anglesOf(rotation: Quaternion): Vector3Tuple {
  const { x, y, z } = new Euler().setFromQuaternion(rotation);
  // Adding zero turns −0 into 0.
  return [x + 0, y + 0, z + 0];
}
