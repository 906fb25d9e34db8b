// How big a gun is, how it is held and where it fires, as its row, its author or the stock tables have it.
import type { NaturalWeapon } from '#content/definitions/bodyDefinition.ts';
import { sightAlignedAds, type Triple, type WeaponBlock } from '#content/definitions/weaponBlock.ts';
import { GUN_VIEWS, type GunView } from '#content/stock/gunViews.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import { lerp } from '#core/math.ts';

export type HeldDefinition = ItemDefinition | NaturalWeapon;

/** Metres in the gun's own space, of a model that nobody knows. */
const SOME_MUZZLE: Triple = [0, 0.035, -0.5];
/** Metres: small guns are drawn larger in other people's hands, or nobody would see them. */
const HELD_SCALE = { handgun: 1.3, other: 1.05 };
const HANDGUNS = new Set(['revolver', 'snubnose', 'glock']);
/** Degrees: the field of view that nobody has changed. */
const HIP_FOV = 72;

const row = <Row>(table: Readonly<Record<string, Row>>, id: string | undefined): Row | undefined =>
  id !== undefined && Object.hasOwn(table, id) ? table[id] : undefined;

/** What its author says of a gun; nothing of those that come with the program. */
export const weaponBlock = (def: HeldDefinition): WeaponBlock | undefined =>
  def.kind === 'gun' ? (def.weapon as WeaponBlock | undefined) : undefined;

/** How the first person holds it. Of an authored gun, `hip` and `ads` say where the hand is, not the gun's origin. */
export function weaponView(def: HeldDefinition): GunView {
  const weapon = weaponBlock(def);
  if (!weapon) return row<GunView>(GUN_VIEWS, def.view) ?? GUN_VIEWS.rifle;
  const { scale, hip, ads, sight, secondaryGrip } = weapon;
  return {
    ...{ scale, hip, ads: sight ? sightAlignedAds(weapon, sight) : ads },
    ...(secondaryGrip && { support: secondaryGrip.position }),
  };
}

export const heldGunScale = (def: HeldDefinition): number =>
  weaponBlock(def)?.heldScale ?? (HANDGUNS.has(def.model ?? '') ? HELD_SCALE.handgun : HELD_SCALE.other);

/** Where shots leave it, in its own space. */
export const muzzlePoint = (def: HeldDefinition): Triple =>
  weaponBlock(def)?.emitters[0]?.position ??
  (def.kind === 'gun' ? def.muzzle : undefined) ??
  row<Triple>(WEAPON_MUZZLES, def.model) ??
  SOME_MUZZLE;

/** Degrees from top to bottom, for somebody who has aimed so far (0 to 1). */
export const aimFieldOfView = (def: HeldDefinition, aimT = 0, hipFov = HIP_FOV): number =>
  lerp(hipFov, (def.kind === 'gun' ? def.aimFov : undefined) ?? hipFov, aimT);
