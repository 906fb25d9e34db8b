import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { HeldItem, Person } from './person.ts';

/** Always to hand, and never carried. */
export const ROCKS: HeldItem = { id: 'rock', def: ITEMS.rock, ammo: 0, count: Infinity };

export const naturalItemOf = ({ naturalWeapon }: BodyDefinition): HeldItem | undefined =>
  naturalWeapon && { id: naturalWeapon.id, def: naturalWeapon, ammo: 0, count: Infinity };

export function itemInHand(person: Person): HeldItem {
  if (person.heldOverride) return person.heldOverride;
  if (!person.capabilities.items && person.naturalItem) return person.naturalItem;
  return ROCKS;
}
