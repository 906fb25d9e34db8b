import type { WornColor } from './items/itemDefinition.ts';
import type { StockItemId } from './items.ts';
import { type OpenTable, openTable } from './openTable.ts';

/** One clothing item of an outfit. */
export type OutfitEntry<ItemId extends string = string> =
  | ItemId
  | {
      /** An item of clothing. Its id alone is an entry, too. */
      readonly id: ItemId;
      /** Replaces the item's colour. */
      readonly color?: WornColor;
      /** Shapes shown in addition to the item's. */
      readonly pieces?: readonly string[];
    }
  | {
      /** A random choice; repeat an id to weight it. */
      readonly pick: readonly ItemId[];
      /** Probability that it is worn; defaults to 1. */
      readonly chance?: number;
      readonly color?: WornColor;
    };

export type Outfit<ItemId extends string = string> = readonly OutfitEntry<ItemId>[];

export interface StockOutfits {
  /** The 0xRRGGBB palette for "random". It shares the outfit table, so "colors" is a reserved name. */
  readonly colors: readonly number[];
  readonly player: Outfit<StockItemId>;
  readonly civilian: Outfit<StockItemId>;
  readonly vendor: Outfit<StockItemId>;
}

const stockOutfits: StockOutfits = {
  colors: [
    0x8a5a44, 0x4f6d8a, 0x6c7d4a, 0xb08a4a, 0x7a4f7a, 0x3f6f68, 0xa8573e, 0x5a5a62, 0xc9b28a, 0x2f4f6f,
    0xd9d4c4, 0x24262a,
  ],
  player: [{ id: 'tshirt', color: 'team' }, 'jeans', 'sneakers'],
  civilian: [
    { pick: ['tshirt', 'workShirt'], color: 'random' },
    { pick: ['hoodie', 'workJacket'], chance: 0.3, color: 'random' },
    { pick: ['jeans', 'jeans', 'shorts', 'cargoPants'], color: 'random' },
    { pick: ['sneakers', 'boots'] },
    { pick: ['cap', 'beanie', 'boonie'], chance: 0.3, color: 'random' },
    { pick: ['daypack'], chance: 0.15, color: 'random' },
  ],
  vendor: [{ id: 'cap', color: 0x6b4f2a }, { id: 'workShirt', color: 0x6b4f2a }, 'apron', 'jeans', 'boots'],
};

/** The outfits that characters spawn with; packages add their own. */
export const OUTFITS: OpenTable<StockOutfits, Outfit | readonly number[]> = openTable(stockOutfits);

/** The outfit of that name, if there is one. */
export function outfitNamed(name: string): Outfit | undefined {
  return name === 'colors' ? undefined : (OUTFITS[name] as Outfit | undefined);
}
