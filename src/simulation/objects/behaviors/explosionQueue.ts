/** Each explosion tests every object and character nearby, so hundreds in one step would stop the game for a moment. */
const MAX_PER_STEP = 4;

/** Spreads the explosions of a chain reaction over several steps. */
export class ExplosionQueue {
  readonly #waiting: (() => void)[] = [];
  #left = MAX_PER_STEP;

  /** Calls `explode` now, or in one of the next steps. */
  add(explode: () => void): void {
    this.#waiting.push(explode);
    this.#run();
  }

  /** Call once in every step. */
  update(): void {
    this.#left = MAX_PER_STEP;
    this.#run();
  }

  clear(): void {
    this.#waiting.length = 0;
  }

  #run(): void {
    while (this.#left > 0) {
      const explode = this.#waiting.shift();
      if (!explode) return;
      this.#left--;
      explode();
    }
  }
}
