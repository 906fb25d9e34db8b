import { MAX_FRAME_SECONDS } from '#core/clock.ts';
import type { ClientMessage } from '#session/protocol/messages.ts';
import { INPUT_SECONDS, MAX_INPUT_AGE_MS } from '#session/protocol/protocol.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { MovementPrediction } from './movementPrediction.ts';
import type { NetPlayerController } from './netPlayerController.ts';

export type InputMessage = Extract<ClientMessage, { readonly t: 'input' }>;

/** Frames at the input rate don't come exactly on time, and each should carry one input. */
const TOLERANCE_SECONDS = 0.002;
/** The longest frame whose whole time is sent. The server keeps about as many inputs waiting. */
const MAX_SENT_SECONDS = 0.12;

/**
 * Predicts the player's movement, and sends their input at the input rate. Each input stands for one step of the
 * prediction and of the server: a long frame sends several, and a short one may send none.
 */
export class InputSender {
  readonly #send: (message: InputMessage) => void;
  readonly #controller: NetPlayerController;
  readonly #prediction: MovementPrediction;
  #seq = 0;
  /** How long the last input still holds after the frame that is drawn, in seconds. */
  #ahead = 0;
  /**
   * Until when time has been counted, in local milliseconds, and how many seconds the last frame took. The time by which
   * a task holds up a frame only counts in the next one.
   */
  #countedUntil = 0;
  #frameSeconds = 0;
  /** Since when there have been presses that can't be sent. */
  #waitingSince = 0;
  /** The `seq` of the last input with a quick key. */
  #switchSeq = 0;

  constructor(
    send: (message: InputMessage) => void,
    controller: NetPlayerController,
    prediction: MovementPrediction,
  ) {
    this.#send = send;
    this.#controller = controller;
    this.#prediction = prediction;
  }

  /** Whether a quick key was pressed after the input that the server has acknowledged. */
  isSwitching(ack: number): boolean {
    return this.#controller.slot !== undefined || this.#switchSeq > ack;
  }

  /** @param now local milliseconds */
  frame(player: Character | undefined, now: number, dt: number, maySend: boolean): void {
    const controller = this.#controller;
    const prediction = this.#prediction;
    let intent = controller.update(player);
    this.#ahead -= this.#secondsSince(now, dt);
    // The server lets the player stand still, too, and makes up only a few of the steps that reach it late.
    const isSending = maySend && !prediction.isCutOff;
    if (isSending || !controller.hasPresses) this.#waitingSince = now;
    else if (now - this.#waitingSince > MAX_INPUT_AGE_MS) controller.dropPresses();
    while (this.#ahead < -TOLERANCE_SECONDS) {
      this.#ahead += INPUT_SECONDS;
      if (!player || !intent || !isSending) continue;
      const sent = controller.take(intent);
      this.#seq++;
      if (sent.slot !== undefined) this.#switchSeq = this.#seq;
      prediction.advance(player, sent, this.#seq);
      this.#send({ t: 'input', seq: this.#seq, intent: sent, at: Math.round(now) });
      // Cameras that aim the player, as in third person, do so before every step.
      if (player.yaw !== intent.yaw) controller.world.view?.look(player, 0, 0, 1);
      // The wheel and the rotation count once.
      intent = { ...intent, yaw: player.yaw, toolWheel: undefined, toolRotate: undefined };
    }
    if (player) prediction.show(player, 1 - this.#ahead / INPUT_SECONDS, dt);
  }

  /**
   * How long a frame was for the server, whose time goes on in long frames too. A character on foot waits there for the
   * inputs of a long frame. Otherwise a single one counts as short, since its inputs would come too late and hold up
   * those behind them, and so does one with a click, which would fire an automatic gun twice.
   */
  #secondsSince(now: number, dt: number): number {
    const before = this.#frameSeconds;
    const seconds = dt < MAX_FRAME_SECONDS ? dt : (now - this.#countedUntil) / 1000;
    this.#countedUntil += 1000 * seconds;
    this.#frameSeconds = Math.min(seconds, MAX_SENT_SECONDS);
    const isAwaited = this.#prediction.active && seconds <= MAX_SENT_SECONDS && !this.#controller.clicked;
    return isAwaited ? seconds : Math.max(dt, Math.min(before, this.#frameSeconds));
  }
}
