const TIMEOUT_MS = 6000;

interface Pending<Result> {
  resolve(result: Result): void;
  reject(failure: Error): void;
  readonly timer: ReturnType<typeof setTimeout>;
}

interface RequestLimits {
  readonly max: number;
  /** The sentences for a full table and for a missing answer. */
  readonly tooMany: string;
  readonly timedOut: string;
}

/** Requests that wait for the server's answer, by id. */
export class PendingRequests<Result> {
  readonly #pending = new Map<unknown, Pending<Result>>();
  readonly #limits: RequestLimits;
  #lastId = 0;
  #isClosed = false;

  constructor(limits: RequestLimits) {
    this.#limits = limits;
  }

  /** Calls `send` with a new id, and resolves with the answer to that id. */
  request(send: (id: number) => void): Promise<Result> {
    const { max, tooMany, timedOut } = this.#limits;
    return new Promise((resolve, reject) => {
      if (this.#isClosed) throw new Error('Disconnected');
      if (this.#pending.size >= max) throw new Error(tooMany);
      const id = ++this.#lastId;
      const timer = setTimeout(() => this.#take(id)?.reject(new Error(timedOut)), TIMEOUT_MS);
      this.#pending.set(id, { resolve, reject, timer });
      send(id);
    });
  }

  answer(id: unknown, result: Result): void {
    this.#take(id)?.resolve(result);
  }

  close(): void {
    this.#isClosed = true;
    for (const id of this.#pending.keys()) this.#take(id)?.reject(new Error('Disconnected'));
  }

  #take(id: unknown): Pending<Result> | undefined {
    const pending = this.#pending.get(id);
    this.#pending.delete(id);
    clearTimeout(pending?.timer);
    return pending;
  }
}
