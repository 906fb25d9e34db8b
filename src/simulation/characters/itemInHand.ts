import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { QuickKey } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { ItemInstance } from '../inventory/item.ts';
import type { HeldItem, Person } from './person.ts';

/** Always to hand, and never carried. */
export const ROCKS: HeldItem = { id: 'rock', def: ITEMS.rock, ammo: 0, count: Infinity };

export const naturalItemOf = ({ naturalWeapon }: BodyDefinition): HeldItem | undefined =>
  naturalWeapon && { id: naturalWeapon.id, def: naturalWeapon, ammo: 0, count: Infinity };

const isThrowable = ({ def }: ItemInstance): boolean => def.kind === 'throwable';

/** What a quick key holds; rocks where there is nothing else. */
export function itemOnKey({ inv, throwableId }: Person, key: QuickKey): HeldItem {
  if (key === 'rocks') return ROCKS;
  if (key !== 'throwable') return inv.weapons[key] ?? ROCKS;
  const chosen = throwableId && inv.first((item) => isThrowable(item) && item.id === throwableId);
  return chosen || inv.first(isThrowable) || ROCKS;
}

export function itemInHand(person: Person): HeldItem {
  const { heldOverride, naturalItem, capabilities, held } = person;
  if (heldOverride) return heldOverride;
  if (!capabilities.items && naturalItem) return naturalItem;
  return held === undefined ? ROCKS : itemOnKey(person, held);
}
