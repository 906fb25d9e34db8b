import type { GunDefinition, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { clamp } from '#core/math.ts';
import { Grid } from './grid.ts';
import { insertSlots } from './insertSlots.ts';

/** A pocket, or a compartment of a bag. It belongs to its item, so what is in it goes where the item goes. */
export type Pocket = Grid<ItemInstance>;

/** What is fitted into each slot of an item. Packages name slots, so the record inherits nothing. */
export type Inserts = Record<string, ItemInstance | undefined>;

/** One made thing, or a stack of it. It stays the same record wherever it goes. */
export interface ItemInstance {
  /** No other item of this process has it. */
  uid: number;
  /** The row of `ITEMS` that it was made from. */
  readonly id: string;
  /** As it is now: of a gun, with the effect of what is fitted to it. */
  def: ItemDefinition;
  /** The row behind `def`, once attachments were reckoned in. */
  baseDef?: GunDefinition;
  count: number;
  /** 0xRRGGBB, in place of its definition's. */
  color?: number;
  /** Shapes drawn on the wearer, on top of its definition's. */
  pieces?: readonly string[];
  /** Rounds loaded, of guns. */
  ammo?: number;
  grids?: Pocket[];
  /** Points of damage that its protection still absorbs. */
  durability?: number;
  inserts?: Inserts;
  /** Shots fired, of guns whose muzzles take turns. */
  emissionIndex?: number;
}

export interface ItemOptions {
  readonly count?: number;
  readonly color?: number | undefined;
  readonly pieces?: readonly string[] | undefined;
  /** A full magazine when absent. */
  readonly ammo?: number | undefined;
  /** As good as new when absent. */
  readonly durability?: number | undefined;
}

/** How many of an item share one place in a grid. */
export const stackOf = ({ stack = 1 }: ItemDefinition): number => (stack > 1 ? stack : 1);

/** What an item protects, if it does. */
export const protectionOf = (def: ItemDefinition) => ('protection' in def ? def.protection : undefined);

let lastUid = 0;

export function makeItem(
  id: string,
  { count = 1, color, pieces, ammo, durability }: ItemOptions = {},
): ItemInstance {
  const def = ITEMS[id];
  if (!def) throw new Error(`No item "${id}" in ITEMS`);
  const slots = insertSlots(def);
  const protection = protectionOf(def);
  // Every item has the same members in the same order, which keeps reading them fast.
  return {
    uid: ++lastUid,
    id,
    def,
    baseDef: undefined,
    count,
    color,
    pieces,
    ammo: def.kind === 'gun' ? (ammo ?? def.magazine) : undefined,
    grids: 'grids' in def ? def.grids?.map(([w, h]) => new Grid(w, h)) : undefined,
    durability: protection && wearLeft(protection.durability, durability),
    inserts: slots.length > 0 ? emptyInserts(slots.map((slot) => slot.id)) : undefined,
    emissionIndex: undefined,
  };
}

const wearLeft = (whole = 0, left = whole): number => (Number.isNaN(left) ? whole : clamp(left, 0, whole));

function emptyInserts(ids: readonly string[]): Inserts {
  const inserts: Inserts = Object.create(null);
  for (const id of ids) inserts[id] = undefined;
  return inserts;
}

/** Everything inside an item, each thing followed by what is inside it: first what is fitted, then its pockets. */
export function contents(item: ItemInstance, out: ItemInstance[] = []): ItemInstance[] {
  for (const id in item.inserts) {
    const inserted = item.inserts[id];
    if (!inserted) continue;
    out.push(inserted);
    contents(inserted, out);
  }
  for (const grid of item.grids ?? []) {
    for (const { item: inner } of grid.items) {
      out.push(inner);
      contents(inner, out);
    }
  }
  return out;
}
