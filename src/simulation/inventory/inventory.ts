import { type EquipmentSlot, INVENTORY, type WeaponSlot } from '#content/stock/inventory.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { Guard } from '#core/guard.ts';
import { type WornLook, wornLook } from './dressing.ts';
import type { Turn } from './grid.ts';
import { canInsert } from './insertSlots.ts';
import { contents, type ItemInstance, type ItemOptions, makeItem, type Pocket, stackOf } from './item.ts';
import {
  allItems,
  type Container,
  containersOf,
  emptySlots,
  findPocketed,
  type Holdings,
  type ItemPlace,
  inside,
  isEquipmentSlot,
  placeInSlots,
  placeInside,
  weaponSlotsFor,
} from './places.ts';
import { hasRoomFor, mergeInto, stackAt, topUp, useUp } from './stacks.ts';
import { refreshItemStats } from './weaponStats.ts';

/** The owner of an inventory. */
export interface Carrier {
  /** A body without the `items` capability carries nothing. */
  readonly capabilities?: { readonly items?: boolean };
}

export interface GridPlacement {
  readonly grid: Pocket;
  readonly x: number;
  readonly y: number;
  readonly rot?: Turn;
}

/** A destination for an item. Slot names are untrusted and may not exist. */
export type Placement = { readonly slot: string } | { readonly weapon: string } | GridPlacement;

interface AddOptions {
  /** Whether the item may go into an empty equipment or weapon slot. Defaults to true. */
  readonly equip?: boolean;
}

type Observer = (inventory: Inventory) => void;

/**
 * A character's worn items, weapons and pocket contents. Every item is in exactly one location. The inventory stays
 * with the body after death and is looted in place.
 */
export class Inventory implements Holdings {
  readonly owner: Carrier | undefined;
  readonly slots = emptySlots(INVENTORY.slots);
  readonly weapons = emptySlots(INVENTORY.weapons);
  /** The owner's callback, called before the listeners. */
  onChange: Observer | undefined;
  readonly listeners = new Set<Observer>();
  /** Incremented on every change, for optimistic concurrency checks. */
  version = 0;
  /** Set during a transaction, which collects changed inventories here and defers their notifications. */
  deferral: Set<Inventory> | undefined;
  /** Cache of pocket counts by item id, cleared on every change. */
  readonly #counts = new Map<string, number>();
  readonly #guard: Guard;

  constructor(owner?: Carrier, guard = new Guard()) {
    this.owner = owner;
    this.#guard = guard;
  }

  static weaponSlotsFor(definition: ItemDefinition): readonly WeaponSlot[] {
    return weaponSlotsFor(definition);
  }

  all(): ItemInstance[] {
    return allItems(this);
  }

  /** The items directly in the pockets, excluding nested ones. */
  pocketed(): ItemInstance[] {
    return this.grids().flatMap(({ items }) => items.map(({ item }) => item));
  }

  containers(): Container[] {
    return containersOf(this);
  }

  grids(): Pocket[] {
    return this.containers().map(({ grid }) => grid);
  }

  count(id: string): number {
    let count = this.#counts.get(id);
    if (count === undefined) {
      let sum = 0;
      this.first((item) => {
        if (item.id === id) sum += item.count;
      });
      count = sum;
      this.#counts.set(id, count);
    }
    return count;
  }

  first(accepts: (item: ItemInstance) => unknown): ItemInstance | undefined {
    return findPocketed(this, accepts);
  }

  has(id: string): boolean {
    return this.all().some((item) => item.id === id);
  }

  locate(item: ItemInstance): ItemPlace | undefined {
    const place = placeInSlots(this, item);
    if (place) return place;
    const grid = this.grids().find((pocket) => pocket.entryOf(item));
    return grid ? { type: 'grid', grid } : placeInside(this.all(), item);
  }

  inside(grid: Pocket, bag: ItemInstance): boolean {
    return inside(grid, bag);
  }

  /** Flat armour points, used by legacy content. */
  armor(): number {
    return INVENTORY.slots.reduce((sum, slot) => {
      const def = this.slots[slot]?.def;
      return sum + (def?.kind === 'clothing' ? (def.armor ?? 0) : 0);
    }, 0);
  }

  look<Base extends object>(base: Base): Base & WornLook {
    return wornLook(this, base);
  }

  get canCarry(): boolean {
    return this.owner?.capabilities?.items !== false;
  }

  canWear({ def }: ItemInstance, slot: string | undefined): slot is EquipmentSlot {
    return this.canCarry && def.kind === 'clothing' && def.equip === slot && isEquipmentSlot(slot);
  }

  canHold({ def }: ItemInstance, slot: string): slot is WeaponSlot {
    return this.canCarry && (weaponSlotsFor(def) as readonly string[]).includes(slot);
  }

  /** Signals a change. Code that mutates an item in place must call this too. */
  changed(): void {
    this.#counts.clear();
    if (this.deferral) {
      this.deferral.add(this);
      return;
    }
    this.version++;
    if (this.onChange) this.#notify(this.onChange);
    for (const listener of this.listeners) this.#notify(listener);
  }

  // The change is committed, so a failing observer must not make it appear to have failed.
  #notify(observer: Observer): void {
    try {
      observer(this);
    } catch (failure) {
      this.#guard.log('Inventory observer failed after commit', failure);
    }
  }

  /** Subscribes to changes. Returns the unsubscribe function. */
  listen(callback: Observer): () => void {
    this.listeners.add(callback);
    return () => {
      this.listeners.delete(callback);
    };
  }

  /** Invalidates the count cache without notifying, for rollbacks. */
  invalidateCounts(): void {
    this.#counts.clear();
  }

  /** Consumes up to `n`, smallest stacks first. Returns the number consumed. */
  take(id: string, n: number): number {
    const taken = useUp(this.grids(), id, n);
    if (taken > 0) this.changed();
    return taken;
  }

  /**
   * Adds the item to matching stacks, then an empty slot, then a pocket. Whatever doesn't fit remains in `item.count`.
   * With `grids`, only these pockets and their stacks are used.
   */
  add(
    item: ItemInstance,
    { equip = true, grids }: AddOptions & { readonly grids?: readonly Pocket[] } = {},
  ): boolean {
    if (!this.canCarry) return false;
    const before = item.count;
    const within = grids?.flatMap(({ items }) => items.map((entry) => entry.item));
    const added =
      topUp((accepts) => (within ? within.find(accepts) : this.first(accepts)), item) ||
      (equip && this.#equip(item)) ||
      this.#pack(item, grids ?? this.grids());
    if (added || item.count < before) this.changed();
    return added;
  }

  #equip(item: ItemInstance): boolean {
    const { equip } = item.def;
    if (this.canWear(item, equip) && !this.slots[equip]) {
      this.slots[equip] = item;
      return true;
    }
    const free = weaponSlotsFor(item.def).find((slot) => this.canHold(item, slot) && !this.weapons[slot]);
    if (free) this.weapons[free] = item;
    return free !== undefined;
  }

  #pack(item: ItemInstance, grids: readonly Pocket[]): boolean {
    for (const grid of grids) {
      const spot = inside(grid, item) ? undefined : grid.findSpot(item);
      if (!spot) continue;
      grid.place(item, spot.x, spot.y, spot.rot);
      return true;
    }
    return false;
  }

  /** Creates and adds `count` items. Returns how many did not fit. */
  addNew(id: string, { count = 1, equip = true, ...options }: ItemOptions & AddOptions = {}): number {
    let left = count;
    while (left > 0) {
      const item = makeItem(id, options);
      const made = Math.min(stackOf(item.def), left);
      item.count = made;
      if (!this.add(item, { equip })) return left - (made - item.count);
      left -= made;
    }
    return 0;
  }

  /** Whether `count` new items would all fit. */
  canAdd(id: string, count = 1): boolean {
    return this.canCarry && hasRoomFor(this, id, count);
  }

  /**
   * Moves an item here from the inventory `from`. Pass `null` for an item in no inventory: a new one, or one that the
   * caller removes from the ground.
   */
  moveTo(item: ItemInstance, where: Placement, from: Inventory | null = this): boolean {
    if (!this.canCarry) return false;
    if ('grid' in where) return this.#moveIntoGrid(item, where, from);
    if ('slot' in where) {
      const { slot } = where;
      if (!this.canWear(item, slot) || this.slots[slot]) return false;
      this.#bring(item, from, () => {
        this.slots[slot] = item;
      });
      return true;
    }
    const { weapon } = where;
    if (!this.canHold(item, weapon) || this.weapons[weapon]) return false;
    this.#bring(item, from, () => {
      this.weapons[weapon] = item;
    });
    return true;
  }

  #moveIntoGrid(item: ItemInstance, { grid, x, y, rot = 0 }: GridPlacement, from: Inventory | null): boolean {
    if (inside(grid, item)) return false;
    const stack = stackAt(grid, item, { x, y, rot });
    if (stack) {
      if (mergeInto(item, stack) === 0) return false;
      if (item.count <= 0) this.#bring(item, from, () => {});
      else this.#notifyBoth(from);
      return true;
    }
    if (!grid.fits(item, x, y, rot)) return false;
    this.#bring(item, from, () => grid.place(item, x, y, rot));
    return true;
  }

  /**
   * Removes the item from its old location and calls `put`. The old host's stats are refreshed last, or the rounds
   * ejected with a magazine could take the magazine's destination.
   */
  #bring(item: ItemInstance, from: Inventory | null, put: () => void): void {
    const origin = from?.locate(item);
    if (origin) from?.vacate(item, origin);
    put();
    if (origin?.type === 'insert') from?.restat(origin.host);
    this.#notifyBoth(from);
  }

  #notifyBoth(from: Inventory | null): void {
    this.changed();
    if (from && from !== this) from.changed();
  }

  remove(item: ItemInstance): boolean {
    const place = this.locate(item);
    if (!place) return false;
    this.vacate(item, place);
    if (place.type === 'insert') this.restat(place.host);
    this.changed();
    return true;
  }

  protected vacate(item: ItemInstance, place: ItemPlace): void {
    if (place.type === 'slot') this.slots[place.key] = undefined;
    else if (place.type === 'weapon') this.weapons[place.key] = undefined;
    else if (place.type === 'grid') place.grid.remove(item);
    else if (place.type === 'insert' && place.host.inserts) place.host.inserts[place.key] = undefined;
  }

  /** Inserts an item into a slot of a host in this inventory. */
  insert(host: ItemInstance, key: string, item: ItemInstance, from: Inventory | null = this): boolean {
    const { inserts } = host;
    if (!this.canCarry || !inserts || !this.locate(host)) return false;
    if (!canInsert(host, key, item) || inserts[key] || contents(item).includes(host)) return false;
    this.#bring(item, from, () => {
      inserts[key] = item;
      this.restat(host);
    });
    return true;
  }

  /** Moves an inserted item into the pockets. Returns it, or undefined if the slot is empty or there is no room. */
  extract(host: ItemInstance, key: string): ItemInstance | undefined {
    const { inserts } = host;
    const item = inserts?.[key];
    if (!inserts || !item || !this.locate(host)) return undefined;
    inserts[key] = undefined;
    if (!this.add(item, { equip: false })) {
      inserts[key] = item;
      return undefined;
    }
    this.restat(host);
    this.changed();
    return item;
  }

  /** Recomputes the host's stats after its inserts change, and stows rounds that no longer fit. */
  restat(host: ItemInstance): void {
    const rounds = refreshItemStats(host);
    if (rounds > 0 && host.def.kind === 'gun' && ITEMS[host.def.ammo]) this.stowRounds(host.def.ammo, rounds);
  }

  /** Puts rounds ejected from a gun into the pockets. Those that don't fit are lost. */
  protected stowRounds(ammo: string, rounds: number): void {
    this.addNew(ammo, { count: rounds, equip: false });
  }
}
