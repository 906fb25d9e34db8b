// A gun's scale, hold position and muzzle, from its definition, its authored data or the stock tables.
import type { NaturalWeapon } from '#content/definitions/bodyDefinition.ts';
import { gunMuzzle, sightAlignedAds } from '#content/definitions/weapons/weaponBlock.ts';
import type { WeaponAuthoring } from '#content/definitions/weapons/weaponDefinition.ts';
import { GUN_VIEWS, type GunView } from '#content/stock/gunViews.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { type GunModelId, modelMuzzle } from '#content/stock/weaponMuzzles.ts';
import { lerp } from '#core/math.ts';
import { ownValue } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export type HeldDefinition = ItemDefinition | NaturalWeapon;

const LONG_GUN_SCALE = 1.05;
/** In third person, by model: handguns are scaled up to stay visible. */
const HELD_SCALES: Readonly<Record<GunModelId, number>> = {
  revolver: 1.3,
  snubnose: 1.3,
  glock: 1.3,
  smg: LONG_GUN_SCALE,
  rifle: LONG_GUN_SCALE,
  fal: LONG_GUN_SCALE,
  ak: LONG_GUN_SCALE,
  m4: LONG_GUN_SCALE,
  shotgun: LONG_GUN_SCALE,
  lmg: LONG_GUN_SCALE,
  dmr: LONG_GUN_SCALE,
  sniper50: LONG_GUN_SCALE,
  rpg: LONG_GUN_SCALE,
};
/** The default field of view, in degrees. */
const HIP_FOV = 72;

/** A gun's authored data; undefined for built-in guns. */
export const weaponBlock = (def: HeldDefinition): WeaponAuthoring | undefined =>
  def.kind === 'gun' ? (def.weapon as WeaponAuthoring | undefined) : undefined;

/** The first-person hold. For authored guns, `hip` and `ads` position the hand, not the gun's origin. */
export function weaponView(def: HeldDefinition): GunView {
  const weapon = weaponBlock(def);
  if (!weapon) return ownValue(GUN_VIEWS, def.view) ?? GUN_VIEWS.rifle;
  const { scale, hip, ads, sight, secondaryGrip } = weapon;
  return {
    scale,
    hip,
    ads: sight ? sightAlignedAds(weapon, sight) : ads,
    ...(secondaryGrip && { support: secondaryGrip.position }),
  };
}

export const heldGunScale = (def: HeldDefinition): number =>
  weaponBlock(def)?.heldScale ?? ownValue(HELD_SCALES, def.model) ?? LONG_GUN_SCALE;

/** The muzzle position in gun space. */
export const muzzlePoint = (def: HeldDefinition): Vector3Tuple =>
  def.kind === 'gun' ? gunMuzzle(def) : modelMuzzle(def.model);

/** The vertical field of view in degrees at an aim blend of 0 to 1. */
export const aimFieldOfView = (def: HeldDefinition, aimT = 0, hipFov = HIP_FOV): number =>
  lerp(hipFov, (def.kind === 'gun' ? def.aimFov : undefined) ?? hipFov, aimT);
