const MAX_NAMES = 128;
const MAX_NAME_LENGTH = 48;
/** How long a speaker is listed after their last frame. */
const TALKING_MS = 250;
const MAX_LISTED = 3;

/** The other players, by participant id: their names, who is talking, and who is muted here. */
export class Speakers {
  readonly muted = new Set<number>();
  readonly #names = new Map<number, string>();
  /** In the order in which they began. */
  readonly #talking = new Map<number, { readonly at: number; readonly radio: boolean }>();

  setName(id: number, name: string): void {
    if (this.#names.size > MAX_NAMES) this.#names.clear();
    this.#names.set(id, name.slice(0, MAX_NAME_LENGTH));
  }

  /** Times are `performance.now()`. */
  markTalking(id: number, radio: boolean, at: number): void {
    this.#talking.set(id, { at, radio });
  }

  /** Drops the speakers who have stopped talking, and returns the labels of the first few others. */
  talkingLabels(now: number): string[] {
    const labels: string[] = [];
    for (const [id, { at, radio }] of this.#talking) {
      if (now - at > TALKING_MS) this.#talking.delete(id);
      else if (labels.length < MAX_LISTED && !this.muted.has(id)) {
        labels.push(`${this.#names.get(id) ?? 'Player'}${radio ? ' · radio' : ''}`);
      }
    }
    return labels;
  }

  remove(id: number): void {
    for (const table of [this.muted, this.#names, this.#talking]) table.delete(id);
  }

  clear(): void {
    for (const table of [this.muted, this.#names, this.#talking]) table.clear();
  }
}
