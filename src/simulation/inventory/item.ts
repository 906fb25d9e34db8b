import type { GunDefinition, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { clamp } from '#core/math.ts';
import { Grid } from './grid.ts';
import { insertSlots } from './insertSlots.ts';

/** A pocket or bag compartment. It belongs to its item, so its contents move with the item. */
export type Pocket = Grid<ItemInstance>;

/** The inserted item by slot id. Has a null prototype because packages name the slots. */
export type Inserts = Record<string, ItemInstance | undefined>;

/** An item or a stack of items. It keeps its identity wherever it moves. */
export interface ItemInstance {
  /** Unique within the process. */
  uid: number;
  /** Its key in `ITEMS`. */
  readonly id: string;
  /** The effective definition, including a gun's attachment effects. */
  def: ItemDefinition;
  /** The definition without attachments, set once their effects have been applied. */
  baseDef?: GunDefinition;
  count: number;
  /** 0xRRGGBB; overrides the definition's colour. */
  color?: number;
  /** Model pieces shown on the wearer in addition to the definition's. */
  pieces?: readonly string[];
  /** Loaded rounds; guns only. */
  ammo?: number;
  grids?: Pocket[];
  /** Damage points that its protection can still absorb. */
  durability?: number;
  inserts?: Inserts;
  /** Shots fired, for guns with alternating muzzles. */
  emissionIndex?: number;
}

export interface ItemOptions {
  readonly count?: number;
  readonly color?: number | undefined;
  readonly pieces?: readonly string[] | undefined;
  /** Defaults to a full magazine. */
  readonly ammo?: number | undefined;
  /** Defaults to full durability. */
  readonly durability?: number | undefined;
}

/** The maximum stack size. */
export const stackOf = ({ stack = 1 }: ItemDefinition): number => (stack > 1 ? stack : 1);

/** An item's protection, if any. */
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
  // All items share one object shape, which keeps property access monomorphic.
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
    durability: protection && initialDurability(protection.durability, durability),
    inserts: slots.length > 0 ? emptyInserts(slots.map((slot) => slot.id)) : undefined,
    emissionIndex: undefined,
  };
}

const initialDurability = (whole = 0, left = whole): number =>
  Number.isNaN(left) ? whole : clamp(left, 0, whole);

function emptyInserts(ids: readonly string[]): Inserts {
  const inserts: Inserts = Object.create(null);
  for (const id of ids) inserts[id] = undefined;
  return inserts;
}

/** Everything nested in an item, depth first: inserts, then pocket contents. */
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
