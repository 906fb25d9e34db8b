import { sameSecret } from '#core/sameSecret.ts';

/** Wrong passwords from one address until it has to wait. */
const MOST_FAILURES = 5;
/** Milliseconds from the last wrong password until an address starts anew. */
const FORGIVEN_AFTER = 60_000;
/** Of which failures are remembered. */
const MOST_ADDRESSES = 10_000;

interface Failures {
  readonly count: number;
  /** Milliseconds. */
  readonly last: number;
}

/** Who may administer a server: whoever knows its password. Without a password, nobody does. */
export class AdministratorLogin {
  readonly #password: string;
  readonly #now: () => number;
  readonly #failures = new Map<string, Failures>();

  constructor(password: string, now: () => number = () => performance.now()) {
    this.#password = password;
    this.#now = now;
  }

  /** Throws why whoever is connected from that address is no administrator. */
  check(address: string, password: string): void {
    if (!this.#password) throw new Error('Administrator login is off on this server');
    const now = this.#now();
    const known = this.#failures.get(address);
    const count = known && now - known.last < FORGIVEN_AFTER ? known.count : 0;
    if (count >= MOST_FAILURES) throw new Error('Too many attempts. Try again in a minute.');
    this.#failures.delete(address);
    if (sameSecret(this.#password, password)) return;
    this.#failures.set(address, { count: count + 1, last: now });
    this.#forgetOldest();
    throw new Error('Wrong password');
  }

  #forgetOldest(): void {
    const [oldest] = this.#failures.keys();
    if (this.#failures.size > MOST_ADDRESSES && oldest !== undefined) this.#failures.delete(oldest);
  }
}
