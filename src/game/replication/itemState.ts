// Items as replicated to their owners.
import { ITEMS } from '#content/stock/items.ts';
import { clamp } from '#core/math.ts';
import { recordKeys } from '#core/plainData.ts';
import { bareRecord } from '#session/replication/copyState.ts';
import { Grid, type GridSpot } from '#simulation/inventory/grid.ts';
import { type ItemInstance, makeItem, type Pocket } from '#simulation/inventory/item.ts';
import { refreshItemStats } from '#simulation/inventory/weaponStats.ts';

/** The state by slot id, null if empty. */
export type SlotStates<State> = Readonly<Record<string, State | null>>;

/** An item and its contents. */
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

/**
 * What lies in this many items is sent without its contents, since a snapshot's state can't be much deeper (`copyState`).
 * The inventory screen asks the server for them.
 */
const MAX_LEVEL = 3;

/** Clients don't need these, or get them from `ITEMS` and the inserts. */
type HostOnly = 'def' | 'baseDef';
type Replicated = Exclude<keyof ItemInstance, 'id' | HostOnly>;
/** Every change of these makes a new version of the inventory. */
type Versioned = 'uid' | 'color' | 'pieces' | 'count' | 'grids' | 'inserts';

type Writers = {
  /** Undefined leaves the member out. */
  readonly [Name in keyof ItemState | Replicated]-?: {
    /** `level` is the number of items that it lies in. */
    write(item: ItemInstance, level: number): ItemState[Name];
  };
};
type Readers = {
  /** `made` is a new item with the same id. The state is untrusted, and may lack anything. */
  readonly [Name in Replicated]-?: {
    read(state: Partial<ItemState>, made: ItemInstance): ItemInstance[Name];
  };
};
type Wearing = { readonly [Name in Exclude<Replicated, Versioned>]-?: { readonly wears: true } };

/** Every field of an item, in the order of the wire. */
const FIELDS: Writers & Readers & Wearing = {
  uid: {
    write: ({ uid }) => uid,
    read: ({ uid }, made) => (Number.isSafeInteger(uid) ? Number(uid) : made.uid),
  },
  id: { write: ({ id }) => id },
  ammo: {
    wears: true,
    write: ({ ammo }) => ammo ?? null,
    read: ({ ammo }, made) => made.ammo && (ammo ?? made.ammo),
  },
  color: { write: ({ color }) => color ?? null, read: ({ color }) => color ?? undefined },
  pieces: { write: ({ pieces }) => pieces ?? null, read: ({ pieces }) => pieces ?? undefined },
  emissionIndex: {
    wears: true,
    write: ({ emissionIndex }) => emissionIndex ?? null,
    read: ({ emissionIndex }) =>
      Number.isInteger(emissionIndex) && Number(emissionIndex) >= 0 ? Number(emissionIndex) : undefined,
  },
  count: {
    write: ({ count }) => (count === Infinity ? null : count),
    read: ({ count, unlimited }) => (unlimited ? Infinity : (count ?? 1)),
  },
  unlimited: { write: ({ count }) => count === Infinity },
  grids: {
    write: ({ grids = [] }, level) =>
      level < MAX_LEVEL ? grids.map((pocket) => pocketState(pocket, level + 1)) : [],
    read: ({ grids }, made) => (grids?.length ? grids.map(pocketFromState) : made.grids),
  },
  durability: {
    wears: true,
    write: ({ durability }) => (durability === undefined ? undefined : Math.round(durability * 10) / 10),
    read: ({ durability }, { durability: whole }) =>
      whole !== undefined && Number.isFinite(durability) ? clamp(Number(durability), 0, whole) : whole,
  },
  inserts: {
    write: ({ inserts }, level) =>
      inserts && level < MAX_LEVEL ? bySlot(inserts, (item) => itemState(item, level + 1)) : undefined,
    read: ({ inserts: states }, { inserts }) => {
      for (const slot in inserts) inserts[slot] = itemFromState(states?.[slot]);
      return inserts;
    },
  },
};

const NAMES = recordKeys(FIELDS);
const WRITERS = NAMES.map((name) => ({ name, write: FIELDS[name].write }));
const READ = NAMES.filter((name) => 'read' in FIELDS[name]) as Replicated[];
/** The fields that change without a new version of the inventory. */
export const WEARING = READ.filter((name) => 'wears' in FIELDS[name]);

export function itemState(item: ItemInstance, level = 0): ItemState {
  const state: Partial<Record<keyof ItemState, unknown>> = {};
  for (const { name, write } of WRITERS) {
    const value = write(item, level);
    if (value !== undefined) state[name] = value;
  }
  return state as ItemState;
}

/** Returns undefined for an empty slot or an unknown item. */
export function itemFromState(
  state: (Pick<ItemState, 'id'> & Partial<ItemState>) | null | undefined,
): ItemInstance | undefined {
  if (!state || !ITEMS[state.id]) return undefined;
  const item = makeItem(state.id);
  for (const name of READ) Reflect.set(item, name, FIELDS[name].read(state, item));
  refreshItemStats(item);
  return item;
}

const pocketState = ({ w, h, items }: Pocket, level: number): PocketState => ({
  w,
  h,
  items: items.map(({ x, y, rot, item }) => ({ x, y, rot, item: itemState(item, level) })),
});

function pocketFromState({ w, h, items }: PocketState): Pocket {
  const pocket: Pocket = new Grid(w, h);
  pocket.items = items.flatMap(({ x, y, rot, item: state }) => {
    const item = itemFromState(state);
    return item ? [{ x, y, rot, item }] : [];
  });
  return pocket;
}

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
