import type { Socket } from 'node:net';

const MAX_CONNECTIONS = 1024;
/** Within this time, an address may open twice as many connections as it may hold. A join costs as much as a tick. */
const PERIOD_MS = 10_000;

interface Limits {
  /** Open connections. */
  readonly perAddress: number;
  /** Addresses whose connections are never closed to make room. */
  readonly playing: () => ReadonlySet<string>;
}

/**
 * The address for bans and limits. Of IPv6, it is the /64 network: each home has one, and its computers change their
 * addresses in it by themselves. In the server's own network, each computer counts by itself, as with IPv4.
 */
export function addressOf({
  remoteAddress = '',
  localAddress = '',
}: Pick<Socket, 'remoteAddress' | 'localAddress'>): string {
  const address = remoteAddress.replace(/^::ffff:/, '');
  const network = networkOf(address);
  return network === networkOf(localAddress) ? address : network;
}

function networkOf(address: string): string {
  // All local computers share the network of local addresses.
  if (!/^[23].*:/.test(address)) return address;
  const [groups = ''] = address.split('::');
  return `${[...groups.split(':'), '0', '0', '0'].slice(0, 4).join(':')}::/64`;
}

/** Keeps one address, or some, from taking all TCP connections or the time to accept them. */
export class ConnectionLimits {
  readonly #limits: Limits;
  readonly #open = new Map<string, Set<Socket>>();
  #count = 0;
  /** How many connections each address has opened in this period. */
  readonly #opened = new Map<string, number>();
  #periodEnd = 0;

  constructor(limits: Limits) {
    this.#limits = limits;
  }

  /** Destroys the socket and returns false if its address has too many. */
  accept(socket: Socket): boolean {
    const { perAddress } = this.#limits;
    const address = addressOf(socket);
    const open = this.#open.get(address) ?? new Set();
    if (open.size >= perAddress || this.#countOpened(address) > 2 * perAddress || !this.#makeRoom()) {
      socket.destroy();
      return false;
    }
    this.#open.set(address, open.add(socket));
    this.#count++;
    socket.once('close', () => this.#remove(address, socket));
    return true;
  }

  #countOpened(address: string): number {
    const now = performance.now();
    if (now > this.#periodEnd) {
      this.#periodEnd = now + PERIOD_MS;
      this.#opened.clear();
    }
    const count = (this.#opened.get(address) ?? 0) + 1;
    this.#opened.set(address, count);
    return count;
  }

  /** When all connections are taken, closes the oldest of the address that has the most, and no player. */
  #makeRoom(): boolean {
    if (this.#count < MAX_CONNECTIONS) return true;
    const playing = this.#limits.playing();
    const [crowd] = [...this.#open]
      .filter(([address]) => !playing.has(address))
      .sort(([, a], [, b]) => b.size - a.size);
    if (!crowd) return false;
    const [address, [oldest]] = crowd;
    if (oldest) this.#remove(address, oldest.destroy());
    return true;
  }

  #remove(address: string, socket: Socket): void {
    const open = this.#open.get(address);
    if (!open?.delete(socket)) return;
    this.#count--;
    if (open.size === 0) this.#open.delete(address);
  }
}
