// Not frozen: walks over frozen lists allocate at every item, and whoever moves asks several times a step.
const NOTHING: readonly never[] = [];

/** Hears of a change between two corners. */
type Watcher = (minX: number, minZ: number, maxX: number, maxZ: number) => void;

/**
 * Items bucketed by the square cells of the ground that their bounds touch. A cell's key is a hash, so a list
 * may hold items of another cell, and an item may stand twice in one: what comes out is a candidate, to be
 * tested against its real shape.
 */
export class SpatialHash<Item> {
  readonly size: number;
  readonly cells = new Map<number, Item[]>();
  readonly #found = new Set<Item>();
  readonly #watchers = new Set<Watcher>();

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

  /** Takes the item out of the cells of these bounds, which must be those of its insertion. */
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

  /** Tells of every change, until the answer is called. */
  watch(watcher: Watcher): () => void {
    this.#watchers.add(watcher);
    return () => {
      this.#watchers.delete(watcher);
    };
  }

  /** For who changes the lists of `cells` by hand; without corners anything may have changed. */
  changed(minX = -Infinity, minZ = -Infinity, maxX = Infinity, maxZ = Infinity): void {
    for (const watcher of this.#watchers) watcher(minX, minZ, maxX, maxZ);
  }

  /** The candidates of the cell that holds the point. The list is the hash's own: read it, never change it. */
  at(x: number, z: number): readonly Item[] {
    return this.cells.get(this.key(Math.floor(x / this.size), Math.floor(z / this.size))) ?? NOTHING;
  }

  /**
   * The candidates of every cell that the bounds touch, each once, written into `out` from its start. Anything
   * wider than a point asks this way: `at` alone misses what stands just over a cell's edge.
   */
  within(minX: number, minZ: number, maxX: number, maxZ: number, out: Item[] = []): Item[] {
    const i0 = Math.floor(minX / this.size);
    const i1 = Math.floor(maxX / this.size);
    const j0 = Math.floor(minZ / this.size);
    const j1 = Math.floor(maxZ / this.size);
    const found = this.#found;
    out.length = 0;
    for (let i = i0; i <= i1; i++) {
      for (let j = j0; j <= j1; j++) {
        const items = this.cells.get(this.key(i, j));
        if (!items) continue;
        for (const item of items) {
          if (found.has(item)) continue;
          found.add(item);
          out.push(item);
        }
      }
    }
    found.clear();
    return out;
  }

  #eachKey(minX: number, minZ: number, maxX: number, maxZ: number, visit: (key: number) => void): void {
    const i1 = Math.floor(maxX / this.size);
    const j1 = Math.floor(maxZ / this.size);
    for (let i = Math.floor(minX / this.size); i <= i1; i++) {
      for (let j = Math.floor(minZ / this.size); j <= j1; j++) visit(this.key(i, j));
    }
  }
}
