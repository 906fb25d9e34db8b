// Not frozen: iterating a frozen array allocates per item, and moving bodies query several times per step.
const EMPTY: readonly never[] = [];

/** Among fewer results, a linear search finds duplicates faster than a set. */
const LINEAR_SEARCH_LIMIT = 48;

/** Farther out, adding 1 to a cell index may not change it, and a loop over cells would never end. */
const isCountable = (first: number, last: number): boolean =>
  first >= Number.MIN_SAFE_INTEGER && last < Number.MAX_SAFE_INTEGER;

/** A query that touches more cells than this looks through all buckets instead. */
const MAX_VISITED_CELLS = 100_000;

/** Called with the bounds of a changed region. */
type ChangeListener = (minX: number, minZ: number, maxX: number, maxZ: number) => void;

/**
 * A 2D spatial hash for broad-phase queries: items are bucketed by the ground cells that their bounds touch. Cell keys
 * can collide, so a bucket may hold items of another cell, or one item twice. Results are candidates, to be tested
 * against their real shapes.
 */
export class SpatialHash<Item> {
  readonly size: number;
  readonly cells = new Map<number, Item[]>();
  readonly #found = new Set<Item>();
  readonly #listeners = new Set<ChangeListener>();

  constructor(size = 8) {
    this.size = size;
  }

  key(i: number, j: number): number {
    return Math.imul(i, 73856093) ^ Math.imul(j, 19349663);
  }

  insert(item: Item, minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.#eachKey(minX, minZ, maxX, maxZ, (key) => {
      const items = this.cells.get(key);
      if (items) items.push(item);
      else this.cells.set(key, [item]);
    });
    this.changed(minX, minZ, maxX, maxZ);
  }

  /** Removes an item; the bounds must be those it was inserted with. */
  remove(item: Item, minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.#eachKey(minX, minZ, maxX, maxZ, (key) => {
      const items = this.cells.get(key);
      if (!items) return;
      let kept = 0;
      for (const other of items) if (other !== item) items[kept++] = other;
      items.length = kept;
      if (kept === 0) this.cells.delete(key);
    });
    this.changed(minX, minZ, maxX, maxZ);
  }

  /** Adds a change listener and returns the function that removes it. */
  watch(listener: ChangeListener): () => void {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  /** Notifies the listeners; call it after editing `cells` directly. Without bounds, everything counts as changed. */
  changed(minX = -Infinity, minZ = -Infinity, maxX = Infinity, maxZ = Infinity): void {
    for (const listener of this.#listeners) listener(minX, minZ, maxX, maxZ);
  }

  /** The candidates in the cell containing the point. Returns the internal bucket, which must not be mutated. */
  at(x: number, z: number): readonly Item[] {
    return this.cells.get(this.key(Math.floor(x / this.size), Math.floor(z / this.size))) ?? EMPTY;
  }

  /**
   * Overwrites `out` with the distinct candidates of all cells that the bounds touch. Use it for anything larger than a
   * point: `at` misses items just across a cell boundary. `accept` filters before the costlier search for duplicates.
   */
  within(
    minX: number,
    minZ: number,
    maxX: number,
    maxZ: number,
    out: Item[] = [],
    accept?: (item: Item) => boolean,
  ): Item[] {
    const i0 = Math.floor(minX / this.size);
    const i1 = Math.floor(maxX / this.size);
    const j0 = Math.floor(minZ / this.size);
    const j1 = Math.floor(maxZ / this.size);
    out.length = 0;
    if (!isCountable(i0, i1) || !isCountable(j0, j1)) return out;
    if ((i1 - i0) * (j1 - j0) > MAX_VISITED_CELLS) {
      for (const items of this.cells.values()) this.#addDistinct(items, out, accept);
    } else {
      for (let i = i0; i <= i1; i++) {
        for (let j = j0; j <= j1; j++) {
          const items = this.cells.get(this.key(i, j));
          if (items) this.#addDistinct(items, out, accept);
        }
      }
    }
    if (this.#found.size > 0) this.#found.clear();
    return out;
  }

  #addDistinct(items: readonly Item[], out: Item[], accept?: (item: Item) => boolean): void {
    const found = this.#found;
    for (const item of items) {
      if (accept && !accept(item)) continue;
      if (out.length < LINEAR_SEARCH_LIMIT) {
        if (!out.includes(item)) out.push(item);
        continue;
      }
      if (found.size === 0) for (const known of out) found.add(known);
      if (found.has(item)) continue;
      found.add(item);
      out.push(item);
    }
  }

  #eachKey(minX: number, minZ: number, maxX: number, maxZ: number, visit: (key: number) => void): void {
    const i0 = Math.floor(minX / this.size);
    const i1 = Math.floor(maxX / this.size);
    const j0 = Math.floor(minZ / this.size);
    const j1 = Math.floor(maxZ / this.size);
    if (!isCountable(i0, i1) || !isCountable(j0, j1)) return;
    for (let i = i0; i <= i1; i++) {
      for (let j = j0; j <= j1; j++) visit(this.key(i, j));
    }
  }
}
