const INITIAL_CAPACITY = 65_536;

/** The A* open list: a binary min-heap in two parallel typed arrays. */
export class OpenList {
  /** Priorities and nodes; the first `heapN` entries are valid. */
  heapF = new Float32Array(INITIAL_CAPACITY);
  heapK = new Int32Array(INITIAL_CAPACITY);
  heapN = 0;

  push(priority: number, node: number): void {
    if (this.heapN === this.heapF.length) this.#grow();
    const { heapF, heapK } = this;
    let at = this.heapN++;
    while (at > 0) {
      const parent = (at - 1) >> 1;
      const other = heapF[parent] ?? 0;
      if (other <= priority) break;
      heapF[at] = other;
      heapK[at] = heapK[parent] ?? 0;
      at = parent;
    }
    heapF[at] = priority;
    heapK[at] = node;
  }

  /** Removes and returns the node with the lowest priority. The heap must not be empty. */
  pop(): number {
    const { heapF, heapK } = this;
    const node = heapK[0] ?? 0;
    const count = --this.heapN;
    const priority = heapF[count] ?? 0;
    let at = 0;
    for (let child = 1; child < count; child = 2 * at + 1) {
      if (child + 1 < count && (heapF[child + 1] ?? 0) < (heapF[child] ?? 0)) child++;
      const other = heapF[child] ?? 0;
      if (other >= priority) break;
      heapF[at] = other;
      heapK[at] = heapK[child] ?? 0;
      at = child;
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
