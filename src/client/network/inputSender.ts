import { INPUT_RATE } from '#session/protocol/protocol.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Connection } from './connection.ts';
import type { MovementPrediction } from './movementPrediction.ts';
import type { NetPlayerController } from './netPlayerController.ts';

const INPUT_INTERVAL_MS = 1000 / INPUT_RATE;
/** Frames at the input rate don't come exactly on time, and each should carry an input. */
const INPUT_TOLERANCE_MS = 2;

/** Predicts the player's movement every frame, and sends their input at the input rate. */
export class InputSender {
  readonly #connection: Pick<Connection, 'send'>;
  readonly #controller: NetPlayerController;
  readonly #prediction: MovementPrediction;
  #seq = 0;
  #nextInputAt = -Infinity;
  /** The `seq` of the last input with a quick key. */
  #switchSeq = 0;

  constructor(
    connection: Pick<Connection, 'send'>,
    controller: NetPlayerController,
    prediction: MovementPrediction,
  ) {
    this.#connection = connection;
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
    const intent = controller.update(player);
    if (!player || !intent) return;
    this.#prediction.advance(player, intent, dt, this.#seq + 1, controller.jumpVersion);
    if (!maySend || now < this.#nextInputAt - INPUT_TOLERANCE_MS) return;
    // Keeps the remainder, but doesn't catch up after a long frame.
    this.#nextInputAt = Math.max(this.#nextInputAt + INPUT_INTERVAL_MS, now);
    const sent = controller.take(intent);
    this.#seq++;
    if (sent.slot !== undefined) this.#switchSeq = this.#seq;
    this.#connection.send({ t: 'input', seq: this.#seq, intent: sent });
  }
}
