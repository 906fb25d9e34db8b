import type { Vector3Tuple } from '#core/vector.ts';
import type { GunModelId } from './weaponMuzzles.ts';

/** First-person view model pose of a gun. */
export interface GunView {
  readonly scale: number;
  /** The gun's origin relative to the eye (right, up, back) in metres: at the hip, and when aiming down sights. */
  readonly hip: Vector3Tuple;
  readonly ads: Vector3Tuple;
  /** Support hand position on a long gun, in metres in the gun's local space. */
  readonly support?: Vector3Tuple;
}

const rifleHeld = { scale: 1, hip: [0.2, -0.2, -0.4], ads: [0, -0.094, -0.38] } as const;

/** By view id. */
export const GUN_VIEWS = {
  snubnose: { scale: 1, hip: [0.2, -0.17, -0.5], ads: [0, -0.072, -0.38] },
  fal: { ...rifleHeld, support: [-0.03, -0.02, -0.3] },
  ak: { ...rifleHeld, support: [-0.03, -0.02, -0.27] },
  m4: { ...rifleHeld, support: [-0.03, -0.02, -0.25] },
  sniper50: { scale: 1, hip: [0.22, -0.22, -0.35], ads: [0, -0.098, -0.3], support: [-0.03, -0.02, -0.35] },
  revolver: { scale: 0.9, hip: [0.2, -0.17, -0.56], ads: [0, -0.072, -0.42] },
  glock: { scale: 1, hip: [0.2, -0.16, -0.5], ads: [0, -0.065, -0.36] },
  smg: { scale: 1, hip: [0.19, -0.17, -0.42], ads: [0, -0.073, -0.36], support: [-0.02, -0.03, -0.17] },
  rifle: { ...rifleHeld, support: [-0.03, -0.02, -0.27] },
  shotgun: { scale: 1, hip: [0.2, -0.18, -0.42], ads: [0, -0.056, -0.4], support: [-0.03, -0.03, -0.26] },
  lmg: { scale: 1, hip: [0.21, -0.22, -0.4], ads: [0, -0.094, -0.4], support: [-0.03, -0.02, -0.3] },
  dmr: { scale: 1, hip: [0.2, -0.2, -0.4], ads: [0, -0.098, -0.3], support: [-0.03, -0.02, -0.28] },
  rpg: { scale: 0.8, hip: [0.27, -0.2, -0.36], ads: [0.07, -0.13, -0.32], support: [-0.03, -0.03, -0.22] },
} as const satisfies Record<GunModelId, GunView>;
