// What an authored gun says about itself beyond its numbers: how hands hold it, where it fires, where its sight is.
// Lengths are metres, in the gun's own space, whose barrel points to −z.

export type Triple = readonly [x: number, y: number, z: number];

export interface GripPoint {
  /** Where the palm touches. */
  readonly position: Triple;
  /** Radians, turned about Z first, then Y, then X. */
  readonly rotation: Triple;
}

export interface WeaponEmitter {
  readonly id: string;
  readonly position: Triple;
  readonly direction: Triple;
}

export interface WeaponSight {
  readonly position: Triple;
  /** Metres from the eye to the sight, when aimed. */
  readonly eyeRelief: number;
}

export interface WeaponBlock {
  readonly emitters: readonly WeaponEmitter[];
  readonly primaryGrip: GripPoint;
  readonly secondaryGrip?: GripPoint;
  /** Of the model and of every point here: in the first person, and in other people's hands. */
  readonly scale: number;
  readonly heldScale: number;
  /** Where the hand on the primary grip is, from the eye: at the hip, and aimed. */
  readonly hip: Triple;
  readonly ads: Triple;
  readonly sight?: WeaponSight;
}

/** Where the hand is when the sight stands in the middle of the view. */
export function sightAlignedAds(
  { scale, primaryGrip }: Pick<WeaponBlock, 'scale' | 'primaryGrip'>,
  { position, eyeRelief }: WeaponSight,
): Triple {
  const [x, y, z] = position;
  const [gripX, gripY, gripZ] = primaryGrip.position;
  return [(gripX - x) * scale, (gripY - y) * scale, (gripZ - z) * scale - eyeRelief];
}
