import { fieldsOf, isRecord } from '#core/plainData.ts';
import { INPUT_RATE, LIMITS } from '#session/protocol/protocol.ts';

/** The longest backlog, in inputs: 100 ms. More is applied at once, so that a burst doesn't become lasting lag. */
const MAX_BACKLOG = 6;
/** A backlog that has not emptied for this long isn't jitter, and is shortened by one input. */
const BACKLOG_DECAY_MS = 1000;
/** With the control actions, the buttons whose shortest press must reach a step. */
const TRIGGERS = ['fire', 'fire2', 'useTool'] as const;

/** How much each input changes the average delay. */
const DELAY_SMOOTHING = 0.05;

interface QueuedInput {
  readonly seq: number;
  readonly intent: Readonly<Record<string, unknown>>;
  /** When the input of the frame before arrived. Players react to what was drawn in that frame. */
  readonly seenAt: number;
}

interface InputTarget {
  submit(intent: unknown): void;
  clearInput(): void;
}

/** What the step holds after several inputs: the last one's values, and every button that any of them pressed. */
function heldAfter(intents: readonly Readonly<Record<string, unknown>>[]): Record<string, unknown> {
  const held: Record<string, unknown> = {};
  const controlActions = { ...fieldsOf(intents.at(-1)?.controlActions) };
  for (const intent of intents) {
    const pressed = fieldsOf(intent.controlActions);
    for (const name of TRIGGERS) if (intent[name] === true) held[name] = true;
    for (const id in pressed) if (pressed[id] === true) controlActions[id] = true;
  }
  return { ...held, controlActions };
}

/**
 * A jitter buffer for one player's inputs. They are applied at the rate at which the client produced them, so that the
 * server moves the character as the client predicted, and a short click isn't overwritten before a step has seen it.
 */
export class InputQueue {
  /** The `seq` of the last input applied. */
  ack = 0;
  /**
   * How long an input takes from the player's last frame to the simulation, on average, apart from the line. In
   * milliseconds.
   */
  delay = 0;
  readonly #queue: QueuedInput[] = [];
  readonly #perTick: number;
  readonly #ticksPerSnapshot: number;
  /** How many inputs are due; below 1 when the tick rate exceeds the input rate. */
  #credit = 0;
  #lastSeq = 0;
  #receivedAt: number | undefined;
  #seenAt = 0;
  #emptyAt = 0;
  #target: InputTarget | undefined;
  /** Ticks since the target changed. */
  #targetAge = 0;

  constructor(tickRate: number, snapshotRate: number) {
    this.#perTick = INPUT_RATE / tickRate;
    this.#ticksPerSnapshot = Math.ceil(tickRate / snapshotRate);
  }

  /**
   * Ignores an input that is malformed or not newer than the last. `repeats` tells that it comes from the same frame as
   * the last.
   */
  push(seq: unknown, intent: unknown, now: number, repeats = false): void {
    if (typeof seq !== 'number' || !Number.isSafeInteger(seq) || seq <= this.#lastSeq || !isRecord(intent))
      return;
    this.#lastSeq = seq;
    if (!repeats) this.#seenAt = this.#receivedAt ?? now;
    this.#queue.push({ seq, intent, seenAt: this.#seenAt });
    this.#receivedAt = now;
  }

  /** Call before every step. Without a target, inputs are only acknowledged. */
  apply(target: InputTarget | undefined, now: number): void {
    const due = this.#queue.splice(0, this.#countDue(now));
    this.#targetAge = target === this.#target ? this.#targetAge + 1 : 0;
    this.#target = target;
    // Inputs in flight hold the previous character's view. The client takes the new one's from its first snapshot.
    const view = this.#targetAge < this.#ticksPerSnapshot && { yaw: undefined, pitch: undefined };
    const held = due.length > 1 && heldAfter(due.map(({ intent }) => intent));
    for (const { seq, intent, seenAt } of due) {
      this.ack = seq;
      this.delay += DELAY_SMOOTHING * (now - seenAt - this.delay);
      const isLast = seq === due.at(-1)?.seq;
      target?.submit(view || (held && isLast) ? { ...intent, ...(isLast && held), ...view } : intent);
    }
    if (this.#queue.length === 0) this.#emptyAt = now;
    if (now - (this.#receivedAt ?? now) > LIMITS.inputTimeoutMs) {
      this.#receivedAt = undefined;
      target?.clearInput();
    }
  }

  #countDue(now: number): number {
    this.#credit = (this.#credit % 1) + this.#perTick;
    let count = Math.floor(this.#credit);
    if (now - this.#emptyAt > BACKLOG_DECAY_MS) {
      this.#emptyAt = now;
      count++;
    }
    return Math.max(count, this.#queue.length - MAX_BACKLOG);
  }
}
