import { DEFAULT_EYE_RELIEF, EYE_RELIEF_RANGE } from '#content/definitions/weapons/weaponDefinition.ts';
import { assert } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import type { MutableVector3Tuple, Vector3Tuple } from '#core/vector.ts';
import type { WeaponEntry } from './weaponProject.ts';

export type HeldView = 'hip' | 'ads';
export type Axis = 0 | 1 | 2;

export function shiftedAlong(point: Vector3Tuple, axis: Axis, amount: number): Vector3Tuple {
  const shifted: MutableVector3Tuple = [...point];
  shifted[axis] += amount;
  return shifted;
}

/**
 * Moves the held gun by `amount` metres along an axis of eye space: right, up or towards the eye. When aiming with a
 * sight, the sight moves the other way instead. Returns the label of what changed.
 */
export function nudgeHeldAlignment(entry: WeaponEntry, view: HeldView, axis: Axis, amount: number): string {
  assert(
    ['hip', 'ads'].includes(view) && [0, 1, 2].includes(axis) && Number.isFinite(amount),
    'Choose a held view and a finite left/right, up/down or near/far adjustment',
  );
  const { weapon } = entry.definition;
  const { sight, scale = 1 } = weapon;
  if (view === 'ads' && sight) {
    const { eyeRelief = DEFAULT_EYE_RELIEF } = sight;
    if (axis === 2) sight.eyeRelief = clamp(eyeRelief - amount, ...EYE_RELIEF_RANGE);
    else sight.position = shiftedAlong(sight.position, axis, -amount / scale);
    return 'Sight alignment';
  }
  weapon[view] = shiftedAlong(weapon[view], axis, amount);
  return view === 'hip' ? 'Normal hold' : 'Aiming hold';
}
