import { timingSafeEqual } from './timingSafeEqual.ts';

/** Failed attempts from one address before it is locked out. */
const MAX_FAILURES = 5;
/** Time after the last failed attempt at which an address's count resets. */
const LOCKOUT_MS = 60_000;
/** Bounds the failure table. */
const MAX_TRACKED_ADDRESSES = 10_000;

interface Failures {
  readonly count: number;
  /** Time of the last failure, in ms. */
  readonly last: number;
}

/** Checks a password, with a per-address lockout against brute force. An empty password disables the login. */
export class PasswordLogin {
  readonly #password: string;
  readonly #now: () => number;
  readonly #failures = new Map<string, Failures>();

  constructor(password: string, now: () => number = () => performance.now()) {
    this.#password = password;
    this.#now = now;
  }

  get enabled(): boolean {
    return this.#password !== '';
  }

  /** Throws if the password is wrong, the address is locked out, or the login is disabled. */
  check(address: string, password: string): void {
    if (!this.enabled) throw new Error('No password is set');
    const now = this.#now();
    const known = this.#failures.get(address);
    const count = known && now - known.last < LOCKOUT_MS ? known.count : 0;
    if (count >= MAX_FAILURES) throw new Error('Too many attempts. Try again in a minute.');
    this.#failures.delete(address);
    if (timingSafeEqual(this.#password, password)) return;
    this.#failures.set(address, { count: count + 1, last: now });
    this.#evictOldest();
    throw new Error('Wrong password');
  }

  #evictOldest(): void {
    const [oldest] = this.#failures.keys();
    if (this.#failures.size > MAX_TRACKED_ADDRESSES && oldest !== undefined) this.#failures.delete(oldest);
  }
}
