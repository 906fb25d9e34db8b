/** An ordered list indexed by id. Removal leaves a hole, so indices stay stable. */
export class IdList<Item extends { readonly id: string }> {
  readonly #items: (Item | undefined)[];
  readonly #indexById = new Map<string, number>();

  constructor(items: readonly Item[]) {
    this.#items = items.slice();
    items.forEach((item, index) => {
      this.#indexById.set(item.id, index);
    });
  }

  get size(): number {
    return this.#indexById.size;
  }

  has(id: string): boolean {
    return this.#indexById.has(id);
  }

  get(id: string): Item | undefined {
    const index = this.#indexById.get(id);
    return index === undefined ? undefined : this.#items[index];
  }

  add(item: Item): void {
    this.#indexById.set(item.id, this.#items.length);
    this.#items.push(item);
  }

  replace(item: Item): void {
    const index = this.#indexById.get(item.id);
    if (index !== undefined) this.#items[index] = item;
  }

  remove(id: string): void {
    const index = this.#indexById.get(id);
    if (index === undefined) return;
    this.#items[index] = undefined;
    this.#indexById.delete(id);
  }

  list(): Item[] {
    return this.#items.filter((item) => item !== undefined);
  }
}
