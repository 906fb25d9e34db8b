import { bareRecord } from '#session/replication/copyState.ts';
import type { GridSpot } from '#simulation/inventory/grid.ts';
import type { ItemInstance, Pocket } from '#simulation/inventory/item.ts';

/** The state by slot id, null if empty. */
export type SlotStates<State> = Readonly<Record<string, State | null>>;

/** An item and its contents, as replicated to its owner. */
export interface ItemState {
  readonly uid: number;
  readonly id: string;
  readonly ammo: number | null;
  readonly color: number | null;
  readonly pieces: readonly string[] | null;
  readonly emissionIndex: number | null;
  /** Null if unlimited. */
  readonly count: number | null;
  readonly unlimited: boolean;
  readonly grids: readonly PocketState[];
  readonly durability?: number;
  readonly inserts?: SlotStates<ItemState>;
}

export interface PocketState extends Pick<Pocket, 'w' | 'h'> {
  readonly items: readonly (GridSpot & { readonly item: ItemState })[];
}

export function itemState(item: ItemInstance): ItemState {
  const { count, durability, inserts, grids } = item;
  const unlimited = count === Infinity;
  return {
    uid: item.uid,
    id: item.id,
    ammo: item.ammo ?? null,
    color: item.color ?? null,
    pieces: item.pieces ?? null,
    emissionIndex: item.emissionIndex ?? null,
    count: unlimited ? null : count,
    unlimited,
    grids: grids?.map(pocketState) ?? [],
    ...(durability !== undefined && { durability: Math.round(durability * 10) / 10 }),
    ...(inserts && { inserts: bySlot(inserts, itemState) }),
  };
}

const pocketState = ({ w, h, items }: Pocket): PocketState => ({
  w,
  h,
  items: items.map(({ x, y, rot, item }) => ({ x, y, rot, item: itemState(item) })),
});

/** Serializes each slot's item, null if empty. Packages name the slots, so the record has no prototype. */
export function bySlot<State>(
  slots: Readonly<Record<string, ItemInstance | undefined>>,
  serialize: (item: ItemInstance) => State,
): SlotStates<State> {
  const states = bareRecord<State | null>();
  for (const slot in slots) {
    const item = slots[slot];
    states[slot] = item ? serialize(item) : null;
  }
  return states;
}
