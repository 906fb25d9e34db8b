import { AMMUNITION } from './items/ammunition.ts';
import { ATTACHMENTS } from './items/attachments.ts';
import { LOWER_CLOTHING, PLATES, UPPER_CLOTHING } from './items/clothing.ts';
import { GUNS } from './items/guns.ts';
import { GRENADES, MELEE_WEAPONS, ROCK, TOOLS } from './items/handheld.ts';
import type { ItemDefinition } from './items/itemDefinition.ts';
import { type OpenTable, openTable } from './openTable.ts';

export type * from './items/itemDefinition.ts';

const { rifle, ...otherGuns } = GUNS;

/** In the order in which catalogues list them. */
const stockItems = {
  rock: ROCK,
  ...otherGuns,
  ...GRENADES,
  ...TOOLS,
  ...MELEE_WEAPONS,
  ...AMMUNITION,
  ...ATTACHMENTS,
  ...UPPER_CLOTHING,
  ...PLATES,
  ...LOWER_CLOTHING,
  rifle,
};

export type StockItemId = keyof typeof stockItems;

/**
 * Every item by its id; packages add theirs. Ids of older content answer with the item that took their place.
 */
export const ITEMS: OpenTable<typeof stockItems, ItemDefinition> = openTable(stockItems, {
  fal: 'rifle',
  ak: 'rifle',
  m4: 'rifle',
  akExtMag: 'extendedMag',
});
