import { AMMUNITION } from './items/ammunition.ts';
import { ATTACHMENTS } from './items/attachments.ts';
import { LOWER_CLOTHING, PLATES, UPPER_CLOTHING } from './items/clothing.ts';
import { GUNS } from './items/guns.ts';
import { GRENADES, MELEE_WEAPONS, ROCK, TOOLS } from './items/handheld.ts';
import type { ItemDefinition } from './items/itemDefinition.ts';
import { type OpenTable, openTable } from './openTable.ts';

export type * from './items/itemDefinition.ts';

const { rifle, ...otherGuns } = GUNS;

/** In catalogue order. */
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

/** All items by id; packages add their own. Legacy ids are aliases of their replacements. */
export const ITEMS: OpenTable<typeof stockItems, ItemDefinition> = openTable(stockItems, {
  fal: 'rifle',
  ak: 'rifle',
  m4: 'rifle',
  akExtMag: 'extendedMag',
});
