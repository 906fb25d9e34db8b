import { discoverServers, type FoundServers } from './discoverServers.ts';

const REUSED_FOR_MS = 2000;

/** One scan at a time for all windows; a scan that has just finished serves the next caller too. */
export class ServerDiscovery {
  readonly #discover: () => Promise<FoundServers>;
  #running: Promise<FoundServers> | undefined;
  #last: { readonly found: FoundServers; readonly at: number } | undefined;

  constructor(discover: () => Promise<FoundServers> = discoverServers) {
    this.#discover = discover;
  }

  async scan(): Promise<FoundServers> {
    if (this.#running) return this.#running;
    if (this.#last && performance.now() - this.#last.at < REUSED_FOR_MS) return this.#last.found;
    this.#running = this.#discover();
    try {
      const found = await this.#running;
      this.#last = { found, at: performance.now() };
      return found;
    } finally {
      this.#running = undefined;
    }
  }
}
