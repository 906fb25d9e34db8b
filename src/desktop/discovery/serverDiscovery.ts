/*
 * `scan` first joins a running scan, then tries the recent result, and only then calls the
 * discovery function.
 */
import { discoverServers, type FoundServers } from './discoverServers.ts';

const SCAN_CACHE_MS = 2000;

/** Shares scans between windows: concurrent calls join the running scan, and its result is cached briefly. */
export class ServerDiscovery {
  readonly #discover: () => Promise<FoundServers>;
  #running: Promise<FoundServers> | undefined;
  #last: { readonly found: FoundServers; readonly at: number } | undefined;

  constructor(discover: () => Promise<FoundServers> = discoverServers) {
    this.#discover = discover;
  }

  async scan(): Promise<FoundServers> {
    if (this.#running) return this.#running;
    if (this.#last && performance.now() - this.#last.at < SCAN_CACHE_MS) return this.#last.found;
    this.#running = this.#discover();
    try {
      const found = await this.#running;
      // The age counts from the end of the scan, so a slow scan is cached for the full time too.
      this.#last = { found, at: performance.now() };
      return found;
    } finally {
      // Cleared after a failure too, so the next call starts afresh.
      this.#running = undefined;
    }
  }
}
