import { isWithin } from '#core/checks.ts';
import { Guard } from '#core/guard.ts';
import { isScriptName } from './scriptName.ts';

interface Timer {
  /** Seconds. */
  remaining: number;
  /** Repeat interval in seconds; undefined for a one-shot timer. */
  readonly interval: number | undefined;
  readonly callback: () => void;
  /** Whether it ran out in the last `advance`. */
  isDue: boolean;
}

const MAX_TIMERS = 256;
/** One day. */
const MAX_DELAY_SECONDS = 86_400;
/** Absorbs floating-point error in sums of steps. */
const EPSILON_SECONDS = 1e-9;

/** Named timers, advanced by their owner's `update` calls. */
export class ScriptTimers {
  readonly #timers = new Map<string, Timer>();
  readonly #guard: Guard;
  readonly #owner: string;

  /** Callback errors are reported to the guard under the owner's name. */
  constructor(guard = new Guard(), owner = 'scripts') {
    this.#guard = guard;
    this.#owner = owner;
  }

  /** Starts a timer, replacing one of the same name. */
  start(name: string, delay: number, callback: () => void, repeat = false): void {
    const isRoom = this.#timers.has(name) || this.#timers.size < MAX_TIMERS;
    const isDelay = isWithin(delay, 0, MAX_DELAY_SECONDS) && !(repeat && delay === 0);
    if (!isScriptName(name) || typeof callback !== 'function' || !isDelay || !isRoom) {
      throw new Error('Invalid script timer');
    }
    const interval = repeat ? delay : undefined;
    this.#timers.set(name, { remaining: delay, interval, callback, isDue: false });
  }

  after(name: string, delay: number, callback: () => void): void {
    this.start(name, delay, callback);
  }

  /** Returns whether the timer existed. */
  cancel(name: string): boolean {
    return this.#timers.delete(name);
  }

  /** Remaining seconds, or undefined if there is no such timer. */
  remaining(name: string): number | undefined {
    return this.#timers.get(name)?.remaining;
  }

  /** Advances by `dt` seconds. A timer fires at most once per update. */
  update(dt: number): void {
    this.advance(dt);
    this.fire();
  }

  /** The first half of an update, for groups that are updated together: all advance before any timer fires. */
  advance(dt: number): void {
    for (const timer of this.#timers.values()) {
      timer.remaining = Math.max(0, timer.remaining - dt);
      timer.isDue = timer.remaining <= EPSILON_SECONDS;
    }
  }

  /** The second half. Iteration sees timers that callbacks start or cancel; new ones wait for the next update. */
  fire(): void {
    for (const [name, timer] of this.#timers) {
      if (!timer.isDue) continue;
      if (timer.interval === undefined) this.#timers.delete(name);
      else timer.remaining = timer.interval;
      this.#guard.run(`The timer "${name}" of ${this.#owner}`, timer.callback, undefined);
    }
  }

  clear(): void {
    this.#timers.clear();
  }
}
