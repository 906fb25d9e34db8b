// Builds the entries of the kinds of content that both the stock tables and packages provide.
import { type AuthoredObject, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { ItemDefinition } from '#content/stock/items.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import { ownValue } from '#core/plainData.ts';
import { weaponDescription } from '#simulation/combat/weapons/weaponDescriptions.ts';
import { DEFAULT_CATEGORY, HUMAN_FOOTPRINT, type NewSpawnEntry } from './spawnEntry.ts';

/** Packages invent further kinds. */
const ITEM_CATEGORIES: Readonly<Record<ItemDefinition['kind'], string>> = {
  attachment: 'Attachments',
  gun: 'Weapons',
  ammo: 'Items',
  clothing: 'Items',
  plate: 'Items',
  melee: 'Items',
  tool: 'Items',
  throwable: 'Items',
};

/** The radius of the circle around a rectangular footprint. */
export const halfDiagonal = (width: number, depth: number): number => Math.hypot(width, depth) / 2;

export const topOfHitBoxes = (hitBoxes: readonly HitBox[]): number =>
  Math.max(...hitBoxes.map(({ y, h }) => y + h / 2));

export const isSpawnableItem = ({ size, legacy }: ItemDefinition): boolean => Boolean(size) && !legacy;

export const itemEntry = (id: string, item: ItemDefinition): NewSpawnEntry => ({
  id: `item:${id}`,
  kind: 'item',
  content: id,
  label: String(item.name || id),
  category: ownValue(ITEM_CATEGORIES, item.kind) ?? DEFAULT_CATEGORY,
  description: weaponDescription(item),
  radius: 0.3,
  height: 0.5,
});

export function propEntry(type: string, { name, size, radius, height }: PropDefinition): NewSpawnEntry {
  return {
    id: `prop:${type}`,
    kind: 'prop',
    content: type,
    label: String(name || type.replace(/[A-Z]/g, ' $&')),
    category: 'Props',
    radius: size ? halfDiagonal(size[0], size[2]) : radius,
    height: height || (size?.[1] ?? (radius && 2 * radius)),
    ...(size && { size: [...size] }),
  };
}

export function objectEntry(id: string, object: AuthoredObject): NewSpawnEntry {
  const { label, size, color } = object;
  return {
    id: `object:${id}`,
    kind: 'object',
    content: id,
    label,
    category: 'Objects',
    radius: halfDiagonal(size[0], size[2]),
    height: size[1],
    size: [...size],
    color,
    previewObject: objectDefinition(object),
  };
}

export const roleEntry = (role: string, label: string): NewSpawnEntry => ({
  id: `npc:${role}`,
  kind: 'npc',
  content: role,
  label,
  category: 'NPCs',
  ...HUMAN_FOOTPRINT,
});
