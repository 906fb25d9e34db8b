const FIRST_ROOM = 65_536;

/** The nodes that a search has reached and not yet left, cheapest first: a binary heap in two flat lists. */
export class OpenList {
  /** Priorities and nodes, of which the first `heapN` count. */
  heapF = new Float32Array(FIRST_ROOM);
  heapK = new Int32Array(FIRST_ROOM);
  heapN = 0;

  push(priority: number, node: number): void {
    if (this.heapN === this.heapF.length) this.#grow();
    const { heapF, heapK } = this;
    let at = this.heapN++;
    while (at > 0) {
      const above = (at - 1) >> 1;
      const other = heapF[above] ?? 0;
      if (other <= priority) break;
      heapF[at] = other;
      heapK[at] = heapK[above] ?? 0;
      at = above;
    }
    heapF[at] = priority;
    heapK[at] = node;
  }

  /** Takes out the node with the lowest priority. The list must hold one. */
  pop(): number {
    const { heapF, heapK } = this;
    const node = heapK[0] ?? 0;
    const count = --this.heapN;
    const priority = heapF[count] ?? 0;
    let at = 0;
    for (let below = 1; below < count; below = 2 * at + 1) {
      if (below + 1 < count && (heapF[below + 1] ?? 0) < (heapF[below] ?? 0)) below++;
      const other = heapF[below] ?? 0;
      if (other >= priority) break;
      heapF[at] = other;
      heapK[at] = heapK[below] ?? 0;
      at = below;
    }
    heapF[at] = priority;
    heapK[at] = heapK[count] ?? 0;
    return node;
  }

  #grow(): void {
    const { heapF, heapK } = this;
    this.heapF = new Float32Array(heapF.length * 2);
    this.heapK = new Int32Array(heapK.length * 2);
    this.heapF.set(heapF);
    this.heapK.set(heapK);
  }
}
