/**
 * Limits how many tasks run at once. A new one ends the oldest, so that slow ones, such as attacks, never keep it waiting.
 */
export class TaskLimit {
  readonly #limit: number;
  /** The oldest first. */
  readonly #running = new Set<() => void>();

  constructor(limit: number) {
    this.#limit = limit;
  }

  /** `end` aborts the task. Call the returned function when the task is done. */
  start(end: () => void): () => void {
    const [oldest] = this.#running;
    if (oldest && this.#running.size >= this.#limit) {
      this.#running.delete(oldest);
      oldest();
    }
    this.#running.add(end);
    return () => this.#running.delete(end);
  }
}
