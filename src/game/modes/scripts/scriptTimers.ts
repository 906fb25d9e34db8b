import { isWithin } from '#core/checks.ts';
import { Guard } from '#core/guard.ts';
import { isScriptName } from './scriptName.ts';

interface Timer {
  /** Seconds. */
  remaining: number;
  /** Seconds from one time to the next; missing when there is only one. */
  readonly interval: number | undefined;
  readonly callback: () => void;
  /** The update during or after which it was started. */
  readonly since: number;
}

const MOST = 256;
/** Seconds: a day. */
const LONGEST = 86_400;
/** Seconds that sums of steps may be off. */
const TOLERANCE = 1e-9;

/** Named timers, which run as fast as their owner lets time pass. */
export class ScriptTimers {
  readonly #timers = new Map<string, Timer>();
  readonly #guard: Guard;
  readonly #owner: string;
  #updates = 0;

  /** What the callbacks fail at is told to the guard, as the owner's. */
  constructor(guard = new Guard(), owner = 'scripts') {
    this.#guard = guard;
    this.#owner = owner;
  }

  /** Starts a timer in place of the one of that name. */
  start(name: string, delay: number, callback: () => void, repeat = false): void {
    const isRoom = this.#timers.has(name) || this.#timers.size < MOST;
    const isDelay = isWithin(delay, 0, LONGEST) && !(repeat && delay === 0);
    if (!isScriptName(name) || typeof callback !== 'function' || !isDelay || !isRoom) {
      throw new Error('Invalid script timer');
    }
    const interval = repeat ? delay : undefined;
    this.#timers.set(name, { remaining: delay, interval, callback, since: this.#updates });
  }

  after(name: string, delay: number, callback: () => void): void {
    this.start(name, delay, callback);
  }

  /** Answers whether there was one. */
  cancel(name: string): boolean {
    return this.#timers.delete(name);
  }

  /** Seconds; nothing without a timer of that name. */
  remaining(name: string): number | undefined {
    return this.#timers.get(name)?.remaining;
  }

  /** Lets `dt` seconds pass. However many they are, a timer goes off once at most. */
  update(dt: number): void {
    if (this.#timers.size === 0) return;
    const update = ++this.#updates;
    // The walk sees what callbacks start and cancel; what is new waits for the next update.
    for (const [name, timer] of this.#timers) {
      if (timer.since >= update) continue;
      timer.remaining = Math.max(0, timer.remaining - dt);
      if (timer.remaining > TOLERANCE) continue;
      if (timer.interval === undefined) this.#timers.delete(name);
      else timer.remaining = timer.interval;
      this.#guard.run(`The timer "${name}" of ${this.#owner}`, timer.callback, undefined);
    }
  }

  clear(): void {
    this.#timers.clear();
  }
}
