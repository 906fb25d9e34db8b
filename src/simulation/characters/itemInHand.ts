import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { ItemInstance } from '../inventory/item.ts';
import type { HeldItem, Person } from './person.ts';

/** Always to hand, and never carried. */
export const ROCKS: HeldItem = { id: 'rock', def: ITEMS.rock, ammo: 0, count: Infinity };

export const naturalItemOf = ({ naturalWeapon }: BodyDefinition): HeldItem | undefined =>
  naturalWeapon && { id: naturalWeapon.id, def: naturalWeapon, ammo: 0, count: Infinity };

const isThrowable = ({ def }: ItemInstance): boolean => def.kind === 'throwable';

export function itemInHand(person: Person): HeldItem {
  const { heldOverride, naturalItem, capabilities, held, throwableId, inv } = person;
  if (heldOverride) return heldOverride;
  if (!capabilities.items && naturalItem) return naturalItem;
  if (held === undefined || held === 'rocks') return ROCKS;
  if (held !== 'throwable') return inv.weapons[held] ?? ROCKS;
  const chosen = throwableId && inv.first((item) => isThrowable(item) && item.id === throwableId);
  return chosen || inv.first(isThrowable) || ROCKS;
}
