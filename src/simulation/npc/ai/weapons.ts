// Which weapon an NPC holds, and the distances that go with it.
import { INVENTORY, type QuickKey, type WeaponSlot } from '#content/stock/inventory.ts';
import { AI } from '#content/stock/npcCombat.ts';
import { ownValue } from '#core/plainData.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { HeldItem } from '../../characters/characterState.ts';
import { projectileOf, shotAmmoCost } from '../../combat/weapons/emitters.ts';
import type { AiState } from './aiState.ts';

/** The fraction of a gun's range within which NPCs fire it. */
const GUN_REACH = 0.75;
const MELEE_MARGIN_METRES = 0.3;

export function preferredRange(c: Character): number {
  const { id, def } = c.item;
  const listed = ownValue(AI.preferredRange, id);
  // At `footRange`, unlisted claws or a package's flamethrower would never be in reach.
  return listed ?? (def.kind === 'melee' ? 0.8 * def.range : Math.min(AI.footRange, 0.7 * maxRange(c)));
}

export function maxRange({ item: { def } }: Character): number {
  if (def.kind === 'gun') return GUN_REACH * def.range;
  return def.kind === 'melee' ? def.range + MELEE_MARGIN_METRES : AI.throwRange;
}

/** A melee weapon, or a gun with the rounds for a shot, loaded or spare. */
export function isUsable(c: Character, slot: WeaponSlot): boolean {
  const item = c.inv.weapons[slot];
  if (item?.def.kind !== 'gun') return item?.def.kind === 'melee';
  return (item.ammo ?? 0) + c.reserveFor(item) >= shotAmmoCost(item);
}

/** A package's long gun counts as a rifle, unless it is a launcher. */
function orderOf(item: HeldItem | undefined): number {
  if (!item) return Infinity;
  const { id, def } = item;
  const listed = AI.weaponOrder.indexOf(id);
  if (listed >= 0) return listed;
  const isRifle = def.kind === 'gun' && def.equip === 'primary' && !projectileOf(def);
  return isRifle ? AI.weaponOrder.indexOf('rifle') : Infinity;
}

/** The key of the best usable weapon against a target at a distance. */
export function bestWeapon({ c, world, outOfReachUntil }: AiState, distance: number): QuickKey {
  const { weapons } = c.inv;
  const usable = INVENTORY.weapons.filter((slot) => isUsable(c, slot));
  const guns = usable.filter((slot) => weapons[slot]?.def.kind === 'gun');
  const isOutOfReach = distance > AI.meleeSwitch || world.time < outOfReachUntil;
  if (guns.length === 0 && isOutOfReach) return 'rocks';
  const candidates = guns.length > 0 ? guns : usable;
  let best: WeaponSlot | undefined;
  for (const slot of candidates) {
    const item = weapons[slot];
    const isTooClose = guns.length > 1 && item?.def.kind === 'gun' && distance < (item.def.minRange ?? 0);
    if (!isTooClose && orderOf(item) < orderOf(best && weapons[best])) best = slot;
  }
  return best ?? candidates[0] ?? 'rocks';
}

/** Holds a weapon, and reloads it if it is empty. */
export function readyWeapon(c: Character, key: QuickKey): void {
  c.select(key);
  const { item } = c;
  if (item.def.kind === 'gun' && !item.ammo) c.reload();
}

/** Holds the best weapon for a target at a distance. */
export function manageWeapons(ai: AiState, distance = Infinity): void {
  if (ai.c.capabilities.items) readyWeapon(ai.c, bestWeapon(ai, distance));
}
