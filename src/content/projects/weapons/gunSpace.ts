// Conversions between a project's triples and vectors and quaternions.
import { Euler, Quaternion } from 'three';
import type { Triple } from '#content/definitions/weapons/weaponBlock.ts';
import { need } from '#core/checks.ts';
import { V } from '#core/vector.ts';

/** Throws unless the value is three finite numbers; `label` starts the message. */
export function vectorOf(value: unknown, label: string): V {
  need(
    Array.isArray(value) && value.length === 3 && value.every(Number.isFinite),
    `${label} needs three finite coordinates`,
  );
  return new V().fromArray(value);
}

export const quaternionOf = (angles: unknown, label: string): Quaternion =>
  new Quaternion().setFromEuler(new Euler().setFromVector3(vectorOf(angles, label)));

export function anglesOf(rotation: Quaternion): Triple {
  const { x, y, z } = new Euler().setFromQuaternion(rotation);
  // Adding zero turns −0 into 0.
  return [x + 0, y + 0, z + 0];
}
