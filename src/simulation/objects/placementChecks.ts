// What can be said about the place and the look of an object.
import type { ObjectDefinition } from '#content/definitions/objectDefinition.ts';
import type { Triple } from '#content/documents/mapDocument.ts';
import { isPlacement, isTriple } from '#content/documents/objectCheck.ts';
import { isWithin } from '#core/checks.ts';
import { isUpright } from './pose.ts';

/** Radians by which a door may lean. */
const DOOR_LEAN = 0.0001;

/** A position, or the angles of a rotation. */
export function checkPlacement(value: unknown): asserts value is Triple {
  if (!isPlacement(value)) throw new Error('Invalid object transform');
}

export function checkDoorRotation(rotation: Triple): void {
  if (!isUpright(rotation, DOOR_LEAN)) throw new Error('Doors must remain upright; rotate around Y');
}

export function checkOwner(owner: unknown): asserts owner is string | number | null {
  const isOwner =
    owner === null ||
    (typeof owner === 'string'
      ? owner.length <= 128
      : Number.isSafeInteger(owner) && isWithin(owner, 0, Infinity));
  if (!isOwner) throw new Error('Object owner must be a participant ID or null');
}

/** Bodies have the size of their definition, and are seen as they are. */
export function checkScale(scale: unknown, { physics }: ObjectDefinition): asserts scale is Triple {
  if (!isTriple(scale) || !scale.every((part) => isWithin(part, 0.01, 1000))) {
    throw new Error('Invalid render scale');
  }
  if (physics.mode !== 'none' && scale.some((part) => part !== 1)) {
    throw new Error('Render scale requires a nonphysical object; resize physical definitions instead');
  }
}
