import { fieldsOf, isRecord } from '#core/plainData.ts';
import { INPUT_SECONDS, LIMITS } from '#session/protocol/protocol.ts';
import { moveCharacter } from '#simulation/characterEntity/characterStep.ts';
import { isOnFoot } from '#simulation/characters/movement/movementHost.ts';
import type { IntentController } from '#simulation/playerInput/intentController.ts';
import { InputAge } from './inputAge.ts';
import { InputPace } from './inputPace.ts';

/** With the control actions, the buttons whose shortest press must reach a step. */
const TRIGGERS = ['fire', 'fire2', 'useTool'] as const;

/** How much each input changes the average delay. */
const DELAY_SMOOTHING = 0.05;

interface QueuedInput {
  readonly seq: number;
  readonly intent: Readonly<Record<string, unknown>>;
  /** When the input of the frame before arrived. Players react to what was drawn in that frame. */
  readonly seenAt: number;
  /** The network id of the character whose view it holds, or of the boat that the view is relative to. */
  readonly viewer: unknown;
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
  readonly #age = new InputAge();
  readonly #pace: InputPace;
  #lastSeq = 0;
  #receivedAt: number | undefined;
  #seenAt = 0;
  #madeAt = 0;
  #hasNew = false;

  constructor(tickRate: number) {
    this.#pace = new InputPace(tickRate);
  }

  /** Whether an input, made at this time of the client's clock, comes too late. Call for every input. */
  isStale(madeAt: number, now: number): boolean {
    return this.#age.isStale(madeAt, now);
  }

  /** Ignores an input that is malformed or not newer than the last. `madeAt` is the time of its frame. */
  push(seq: unknown, intent: unknown, now: number, madeAt = now, viewer?: unknown): void {
    if (typeof seq !== 'number' || !Number.isSafeInteger(seq) || seq <= this.#lastSeq || !isRecord(intent))
      return;
    this.#lastSeq = seq;
    if (madeAt !== this.#madeAt) this.#seenAt = this.#receivedAt ?? now;
    this.#madeAt = madeAt;
    this.#queue.push({ seq, intent, seenAt: this.#seenAt, viewer });
    this.#receivedAt = now;
    this.#hasNew = true;
  }

  /** Call before every step. Without a target, inputs are only acknowledged. `currentViewer` is that of the target. */
  apply(target: IntentController | undefined, now: number, currentViewer?: number): void {
    const onFoot = isOnFoot(target?.c.state);
    const { inputs, steps, seconds } = this.#pace.next(this.#queue.length, this.#hasNew, onFoot, now);
    if (target && onFoot) target.c.movementSeconds = seconds;
    this.#hasNew = false;
    const due = this.#queue.splice(0, inputs);
    const held = due.length > 1 && heldAfter(due.map(({ intent }) => intent));
    for (const [n, { seq, intent, seenAt, viewer }] of due.entries()) {
      this.ack = seq;
      // Until the client knows of a new character or boat, it sends the view of the last one.
      const isOldView = viewer !== undefined && viewer !== currentViewer;
      const view = isOldView && { yaw: undefined, pitch: undefined };
      this.delay += DELAY_SMOOTHING * (now - seenAt - this.delay);
      const isLast = n === due.length - 1;
      target?.submit(view || (held && isLast) ? { ...intent, ...(isLast && held), ...view } : intent);
      // The world's step is the last one's.
      if (target && !isLast && n >= due.length - steps) stepBefore(target);
    }
    if (now - (this.#receivedAt ?? now) > LIMITS.inputTimeoutMs) {
      this.#receivedAt = undefined;
      if (!target) return;
      const { crouch = false, prone = false } = target.pending;
      target.clearInput();
      // Nobody gets up behind their cover because the line hangs or the window is hidden.
      target.pending = { crouch, prone };
      // It stops now, instead of waiting for inputs.
      target.c.movementSeconds = undefined;
    }
  }
}

/** Moves a character on foot by one step, before the step of the world. A failure costs none of the later inputs. */
function stepBefore(controller: IntentController): void {
  const { c } = controller;
  const { guard } = c.world;
  if (isOnFoot(c.state)) guard.run('A controller', () => controller.updateBetweenSteps(), undefined);
  if (isOnFoot(c.state)) guard.run('A character', () => moveCharacter(c, INPUT_SECONDS), undefined);
}
