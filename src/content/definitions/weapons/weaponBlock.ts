// The `weapon` block of an authored gun: grips, emitters and sight. Lengths are metres in the gun's local space, where
// the barrel points along −z.
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { modelMuzzle } from '#content/stock/weaponMuzzles.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export interface GripPoint {
  /** Metres from the model's origin: where the palm or the attachment touches; defaults to [0, 0, 0]. */
  readonly position: Vector3Tuple;
  /** Euler angles in radians, applied about Z, then Y, then X; defaults to [0, 0, 0]. */
  readonly rotation: Vector3Tuple;
}

export interface WeaponEmitter {
  /** Defaults to "muzzle" and its number. */
  readonly id: string;
  /** Metres from the model's origin; defaults to [0, 0, -0.3]. */
  readonly position: Vector3Tuple;
  /** Defaults to [0, 0, -1], straight ahead. */
  readonly direction: Vector3Tuple;
}

export interface WeaponSight {
  /** Metres from the model's origin; defaults to [0, 0, 0]. */
  readonly position: Vector3Tuple;
  /** Metres from the eye to the sight, when aimed; defaults to 0.3. */
  readonly eyeRelief: number;
}

export interface WeaponBlock {
  readonly emitters: readonly WeaponEmitter[];
  readonly primaryGrip: GripPoint;
  readonly secondaryGrip?: GripPoint;
  /** Scales the model and all points here, in first person; defaults to 1. */
  readonly scale: number;
  /** The same in third person; defaults to 1. */
  readonly heldScale: number;
  /** Metres from the eye to the main hand, at the hip. The preset has a default. */
  readonly hip: Vector3Tuple;
  /** Metres from the eye to the main hand, when aiming. The preset has a default. */
  readonly ads: Vector3Tuple;
  readonly sight?: WeaponSight;
}

/** The hand position that centres the sight in the view. */
export function sightAlignedAds(
  { scale, primaryGrip }: Pick<WeaponBlock, 'scale' | 'primaryGrip'>,
  { position, eyeRelief }: WeaponSight,
): Vector3Tuple {
  const [x, y, z] = position;
  const [gripX, gripY, gripZ] = primaryGrip.position;
  return [(gripX - x) * scale, (gripY - y) * scale, (gripZ - z) * scale - eyeRelief];
}

/** A gun's first emitter, else its `muzzle`, else that of its model. */
export const gunMuzzle = ({ weapon, muzzle, model }: GunDefinition): Vector3Tuple =>
  (weapon as WeaponBlock | undefined)?.emitters[0]?.position ?? muzzle ?? modelMuzzle(model);
