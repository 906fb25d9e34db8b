import { cloneData, jsonLength } from '#core/plainData.ts';

export interface UndoLimits {
  readonly steps: number;
  /** Of the texts in all undo steps together, each counted once. The newest step is kept whatever its size. */
  readonly characters?: number;
}

/** The characters of the texts in plain data that `counted` lacks, such as a model that no newer step has. */
function lengthOfNew(value: unknown, counted: Set<string>): number {
  if (typeof value === 'string') {
    // Its length and its end tell a model from others. To compare whole ones would take long.
    const key = `${value.length} ${value.slice(-100)}`;
    if (counted.has(key)) return 0;
    counted.add(key);
    return jsonLength(value);
  }
  if (typeof value !== 'object' || value === null) return 0;
  return Object.values(value).reduce<number>((sum, member) => sum + lengthOfNew(member, counted), 0);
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
    const counted = new Set<string>();
    let total = 0;
    const dropped = this.#past.findLastIndex((step) => {
      total += lengthOfNew(step, counted);
      return total > characters;
    });
    this.#past = this.#past.slice(Math.min(dropped + 1, this.#past.length - 1));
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
