import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { QuickKey } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { ItemInstance } from '../../inventory/item.ts';
import type { CharacterState, HeldItem } from '../characterState.ts';

/** The fallback item: always available, and never in the inventory. */
export const ROCKS: HeldItem = { id: 'rock', def: ITEMS.rock, ammo: 0, count: Infinity };

export const naturalItemOf = ({ naturalWeapon }: BodyDefinition): HeldItem | undefined =>
  naturalWeapon && { id: naturalWeapon.id, def: naturalWeapon, ammo: 0, count: Infinity };

export const isThrowable = ({ def }: ItemInstance): boolean => def.kind === 'throwable';

/** The item on a quick key, or rocks if there is none. */
export function itemOnKey({ inv, throwableId }: CharacterState, key: QuickKey): HeldItem {
  if (key === 'rocks') return ROCKS;
  if (key !== 'throwable') return inv.weapons[key] ?? ROCKS;
  const chosen = throwableId && inv.first((item) => isThrowable(item) && item.id === throwableId);
  return chosen || inv.first(isThrowable) || ROCKS;
}

export function itemInHand(character: CharacterState): HeldItem {
  const { heldOverride, naturalItem, capabilities, held } = character;
  if (heldOverride) return heldOverride;
  if (!capabilities.items && naturalItem) return naturalItem;
  return held === undefined ? ROCKS : itemOnKey(character, held);
}
