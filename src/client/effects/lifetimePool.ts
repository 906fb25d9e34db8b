/** An object pool of items with a lifetime in seconds. Expired items are reused, so nothing is garbage collected. */
export class LifetimePool<Item extends { life: number }> {
  /** Live items, oldest first. */
  readonly list: Item[] = [];
  readonly capacity: number;
  readonly #make: () => Item;
  readonly #free: Item[] = [];

  constructor(capacity: number, make: () => Item) {
    this.capacity = capacity;
    this.#make = make;
  }

  /** Returns an item for the caller to initialise, or undefined when the pool is full. */
  add(): Item | undefined {
    if (this.list.length >= this.capacity) return undefined;
    const item = this.#free.pop() ?? this.#make();
    this.list.push(item);
    return item;
  }

  /** Ages all items and recycles the expired ones. */
  age(dt: number): void {
    const { list } = this;
    let kept = 0;
    for (const item of list) {
      item.life -= dt;
      if (item.life > 0) list[kept++] = item;
      else this.#free.push(item);
    }
    list.length = kept;
  }

  clear(): void {
    for (const item of this.list) this.#free.push(item);
    this.list.length = 0;
  }
}
