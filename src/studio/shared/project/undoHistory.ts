import { cloneData, jsonLength } from '#core/plainData.ts';

export interface UndoLimits {
  readonly steps: number;
  /** Of all undo steps together, as JSON. The newest step is kept whatever its size. */
  readonly characters?: number;
}

/** Undo and redo by whole copies. The copies share their strings, so embedded models cost nothing. */
export class UndoHistory<State> {
  readonly #limits: UndoLimits;
  #past: State[] = [];
  #future: State[] = [];

  constructor(limits: UndoLimits) {
    this.#limits = limits;
  }

  get undoSteps(): number {
    return this.#past.length;
  }

  get redoSteps(): number {
    return this.#future.length;
  }

  /** Records the state before an edit. */
  checkpoint(state: State): void {
    const { steps, characters } = this.#limits;
    this.#past = [...this.#past, cloneData(state)].slice(-steps);
    this.#future = [];
    if (characters === undefined) return;
    const sizes = this.#past.map(jsonLength);
    let total = sizes.reduce((sum, size) => sum + size);
    while (total > characters && this.#past.length > 1) {
      this.#past.shift();
      total -= sizes.shift() ?? 0;
    }
  }

  /** Returns the previous state, if there is one. */
  undo(current: State): State | undefined {
    if (this.#past.length > 0) this.#future.push(cloneData(current));
    return this.#past.pop();
  }

  redo(current: State): State | undefined {
    if (this.#future.length > 0) this.#past.push(cloneData(current));
    return this.#future.pop();
  }

  clear(): void {
    this.#past = [];
    this.#future = [];
  }
}
