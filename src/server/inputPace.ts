import { INPUT_RATE, INPUT_SECONDS } from '#session/protocol/protocol.ts';

/**
 * The longest backlog, in inputs. More is applied sooner, so that a burst doesn't become lasting lag. Elsewhere, nothing
 * predicts the steps, and it is short. Without any, a tap on a key would steer for as long as the line happens to take.
 */
const MAX_BACKLOG = { onFoot: 6, elsewhere: 2 };
/** A backlog that has not emptied for this long isn't jitter, and is shortened by one input. */
const BACKLOG_DECAY_MS = 1000;
/**
 * How many late inputs a character on foot waits for, and how many more with each second. That is enough for a line that
 * loses packets, but whoever stops and leaps on purpose all the time would be hard to hit.
 */
const WAITS = { max: 15, perSecond: 4 };
/** Steps whose inputs are not in the queue for this long can't be made up. A late burst may come in several parts. */
const MAX_DELIVERY_MS = 500;

/** What a tick does with the queue of a player's inputs. */
interface Turn {
  /** How many inputs it applies. */
  readonly inputs: number;
  /** For how many of these, the last ones, a character on foot takes a step. */
  readonly steps: number;
  /** How far the world's step moves a character on foot, in seconds. */
  readonly seconds: number;
}

/**
 * Decides when a player's inputs are applied. A character on foot takes one step for each, as the client predicts: it
 * waits for late inputs, and makes up the steps that it has missed, and no others, at twice its pace.
 */
export class InputPace {
  readonly #tickRate: number;
  /** How many inputs are due; below 1 when the tick rate exceeds the input rate. */
  #credit = 0;
  #waits = WAITS.max;
  /** How many steps can still be made up, and when the queue last held the inputs for all of them. */
  #missed = 0;
  #completeAt = 0;
  #emptyAt = 0;

  constructor(tickRate: number) {
    this.#tickRate = tickRate;
  }

  /** Call once per tick, with the length of the queue, and whether some of it has arrived since the last tick. */
  next(queued: number, hasNew: boolean, isOnFoot: boolean, now: number): Turn {
    this.#credit = (this.#credit % 1) + INPUT_RATE / this.#tickRate;
    this.#waits = Math.min(WAITS.max, this.#waits + WAITS.perSecond / this.#tickRate);
    if (!isOnFoot) this.#missed = 0;
    const due = Math.floor(this.#credit);
    const isStale = due > 0 && now - this.#emptyAt > BACKLOG_DECAY_MS;
    const backlog = isOnFoot ? MAX_BACKLOG.onFoot : MAX_BACKLOG.elsewhere;
    const wanted = Math.min(queued, Math.max(due + Number(isStale), queued - backlog));
    const steps = Math.min(wanted, due + Math.min(due, this.#missed));
    this.#missed -= Math.max(0, steps - due);
    // Later ticks make up more steps. The inputs without one are skipped.
    const inputs = Math.max(steps, wanted - this.#missed);
    const left = queued - inputs;
    if (left === 0 || isStale) this.#emptyAt = now;
    if (hasNew && now - this.#completeAt > MAX_DELIVERY_MS) this.#missed = Math.min(this.#missed, left);
    if (this.#missed <= left) this.#completeAt = now;
    const late = Math.max(0, due - queued);
    const waits = late > 0 && isOnFoot && this.#wait(late);
    return { inputs, steps, seconds: (Math.min(steps, 1) + (waits ? 0 : late)) * INPUT_SECONDS };
  }

  /** Returns whether the character waits for late inputs. Otherwise it goes on with the last one. */
  #wait(late: number): boolean {
    if (this.#waits < late) return false;
    this.#waits -= late;
    // Silence for minutes isn't saved up for a long run at twice the pace.
    this.#missed = Math.min(this.#missed + late, WAITS.max);
    return true;
  }
}
