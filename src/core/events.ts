type Handler<Data> = (data: Data) => void;

/**
 * A synchronous publish/subscribe bus. `Names` maps each event's name to what its handlers receive.
 * A handler that throws stops the emit and reaches the emitter.
 */
export class Events<Names extends object = Record<string, unknown>> {
  // Keyed loosely, so that a bus of many events also serves whoever knows only some of them.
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

  /** Calls the handlers in the order they were added; one added meanwhile is called too. */
  emit<Name extends keyof Names>(name: Name, data: Names[Name]): void {
    const handlers = this.#handlers.get(name) as Set<Handler<Names[Name]>> | undefined;
    if (handlers) for (const handler of handlers) handler(data);
  }
}
