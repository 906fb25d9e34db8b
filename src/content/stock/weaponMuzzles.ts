import type { Vector3Tuple } from '#core/vector.ts';

/** Muzzle positions of the stock guns, by model: metres in the gun's local space, which fires along −z. */
export const WEAPON_MUZZLES = {
  revolver: [0, 0.035, -0.23],
  snubnose: [0, 0.035, -0.113],
  glock: [0, 0.035, -0.155],
  smg: [0, 0.035, -0.26],
  rifle: [0, 0.035, -0.59],
  fal: [0, 0.035, -0.65],
  ak: [0, 0.035, -0.55],
  m4: [0, 0.035, -0.48],
  shotgun: [0, 0.032, -0.645],
  lmg: [0, 0.034, -0.77],
  dmr: [0, 0.032, -0.71],
  sniper50: [0, 0.035, -0.96],
  rpg: [0, 0.075, -0.92],
} as const satisfies Record<string, Vector3Tuple>;

export type GunModelId = keyof typeof WEAPON_MUZZLES;

const DEFAULT_MUZZLE: Vector3Tuple = [0, 0.035, -0.5];

/** The muzzle position of any model id. */
export const modelMuzzle = (model = ''): Vector3Tuple =>
  Object.hasOwn(WEAPON_MUZZLES, model) ? WEAPON_MUZZLES[model as GunModelId] : DEFAULT_MUZZLE;
