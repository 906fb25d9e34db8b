import { REGISTER_INTERVAL_MS } from '#session/servers/masterProtocol.ts';
import type { ServerSummary } from '#session/servers/serverSummary.ts';

/** A server that was killed is gone after this time. One that runs may miss a registration. */
const LIFETIME_MS = 2.5 * REGISTER_INTERVAL_MS;
const MAX_SERVERS = 20_000;
const MAX_SERVERS_PER_NETWORK = 64;
/** Further ones come last: invented servers have invented players, and would replace all that are empty. */
const MAX_RANKED_PER_NETWORK = 4;

/** The game reads no more of a list. */
const MAX_SHOWN = 500;
const MAX_BYTES = 512 * 1024;
const PAGE_LIFETIME_MS = 1000;

const OFFICIAL = 2;

interface Entry {
  readonly network: string;
  /** Higher ones are shown first. */
  readonly rank: number;
  readonly json: string;
  readonly confirmedAt: number;
}

/** The listed servers. They are kept in memory alone, since all register again within a minute. */
export class ServerTable {
  /** By address. The one that was confirmed longest ago comes first. */
  readonly #entries = new Map<string, Entry>();
  readonly #countByNetwork = new Map<string, number>();
  #page = Buffer.alloc(0);
  #pageExpiry = 0;

  has(address: string): boolean {
    this.#removeExpired();
    return this.#entries.has(address);
  }

  /** Adds or confirms a server. Returns false if its network has too many others. */
  set(address: string, network: string, server: ServerSummary, isOfficial: boolean): boolean {
    const isCrowded = (this.#countByNetwork.get(network) ?? 0) >= MAX_SERVERS_PER_NETWORK;
    if (isCrowded && !this.has(address)) return false;
    this.delete(address);
    this.#entries.set(address, {
      network,
      rank: isOfficial ? OFFICIAL : Math.min(server.players, 1),
      // The game reads the long texts from the server itself.
      json: JSON.stringify({
        ...server,
        description: undefined,
        banner: undefined,
        address,
        official: isOfficial,
      }),
      confirmedAt: performance.now(),
    });
    this.#countByNetwork.set(network, (this.#countByNetwork.get(network) ?? 0) + 1);
    const [oldest] = this.#entries.keys();
    if (this.#entries.size > MAX_SERVERS && oldest !== undefined) this.delete(oldest);
    return true;
  }

  /** Removes a server, unless it was confirmed after `time`. */
  delete(address: string, time = Infinity): void {
    const entry = this.#entries.get(address);
    if (!entry || entry.confirmedAt > time) return;
    this.#entries.delete(address);
    const left = (this.#countByNetwork.get(entry.network) ?? 0) - 1;
    if (left > 0) this.#countByNetwork.set(entry.network, left);
    else this.#countByNetwork.delete(entry.network);
  }

  /** The list as the game reads it. All requests within a second get the same one. */
  page(): Uint8Array {
    if (performance.now() > this.#pageExpiry) {
      this.#removeExpired();
      this.#page = Buffer.from(`{"servers":[${shownEntries(this.#entries.values()).join()}]}`);
      this.#pageExpiry = performance.now() + PAGE_LIFETIME_MS;
    }
    return this.#page;
  }

  #removeExpired(): void {
    for (const [address, { confirmedAt }] of this.#entries) {
      if (performance.now() - confirmedAt < LIFETIME_MS) return;
      this.delete(address);
    }
  }
}

/**
 * If not all can be shown, chance decides between those of one rank, but the first server of each network comes before the
 * second of any.
 */
function shownEntries(entries: Iterable<Entry>): string[] {
  const turns = new Map<string, number>();
  const ordered = Array.from(entries, ({ network, rank, json }) => {
    const key = `${rank} ${network}`;
    const turn = turns.get(key) ?? 0;
    turns.set(key, turn + 1);
    const isRanked = rank === OFFICIAL || turn < MAX_RANKED_PER_NETWORK;
    return { json, rank: isRanked ? rank : -1, turn, chance: Math.random() };
  }).sort((a, b) => b.rank - a.rank || a.turn - b.turn || a.chance - b.chance);
  const shown: string[] = [];
  let bytes = '{"servers":[]}'.length;
  for (const { json } of ordered) {
    bytes += Buffer.byteLength(json) + 1;
    if (shown.length === MAX_SHOWN || bytes > MAX_BYTES) break;
    shown.push(json);
  }
  return shown;
}
