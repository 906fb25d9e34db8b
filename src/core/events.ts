type Handler<Data> = (data: Data) => void;

/**
 * A synchronous publish/subscribe bus. `Names` maps each event's name to what its handlers receive.
 * A handler that throws stops the emit and reaches the emitter.
 */
export class Events<Names extends object = Record<string, unknown>> {
  // Loosely typed keys keep the bus assignable to a type with a subset of its events.
  readonly #handlers = new Map<PropertyKey, Set<Handler<never>>>();

  /** Adds a handler once and returns the function that removes it. */
  on<Name extends keyof Names>(name: Name, handler: Handler<Names[Name]>): () => void {
    let handlers = this.#handlers.get(name);
    if (!handlers) {
      handlers = new Set();
      this.#handlers.set(name, handlers);
    }
    handlers.add(handler as Handler<never>);
    return () => {
      handlers.delete(handler as Handler<never>);
    };
  }

  /** Calls the handlers in registration order, including any added during the emit. */
  emit<Name extends keyof Names>(name: Name, data: Names[Name]): void {
    const handlers = this.#handlers.get(name) as Set<Handler<Names[Name]>> | undefined;
    if (handlers) for (const handler of handlers) handler(data);
  }
}
