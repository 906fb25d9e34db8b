// Validators for an object's transform, owner and scale.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { isPlacement } from '#content/documents/objectCheck.ts';
import { isVector3Tuple, isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { isUpright } from '../state/pose.ts';

const MAX_DOOR_TILT_RADIANS = 0.0001;

/** Validates a position or a set of Euler angles. */
export function validatePlacement(
  field: 'position' | 'rotation',
  value: unknown,
): asserts value is Vector3Tuple {
  if (!isPlacement(value))
    throw new Error('Invalid object transform', { cause: `${field} must be [x, y, z]` });
}

export function validateDoorRotation(rotation: Vector3Tuple): void {
  if (!isUpright(rotation, MAX_DOOR_TILT_RADIANS))
    throw new Error('Doors must remain upright; rotate around Y');
}

export function validateOwner(owner: unknown): asserts owner is string | number | null {
  const isOwner =
    owner === null ||
    (typeof owner === 'string'
      ? owner.length <= 128
      : Number.isSafeInteger(owner) && isWithin(owner, 0, Infinity));
  if (!isOwner) throw new Error('Object owner must be a participant ID or null');
}

/** Colliders have the definition's size, so physical objects must render at scale 1. */
export function validateScale(scale: unknown, { physics }: ObjectDefinition): asserts scale is Vector3Tuple {
  if (!isVector3Tuple(scale, 0.01, 1000)) {
    throw new Error('Invalid render scale');
  }
  if (physics.mode !== 'none' && scale.some((part) => part !== 1)) {
    throw new Error('Render scale requires a nonphysical object; resize physical definitions instead');
  }
}
