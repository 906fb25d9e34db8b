import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { LIMITS } from '#session/protocol/protocol.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { prepareMovement, stepMovement } from '#simulation/characters/movement/movementHost.ts';
import { isFar } from '#simulation/characters/movement/pushLimit.ts';
import type { CompleteInput } from '#simulation/controls/characterInput.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import type { Intent } from '#simulation/playerInput/intent.ts';
import type { CharacterFields } from './replicas/characterFields.ts';
import { createShadow } from './shadowCharacter.ts';

const MAX_PENDING_FRAMES = 180;
const MAX_FRAME_SECONDS = 0.05;
const SUBSTEPS_PER_SECOND = 60;
/** A larger error, in metres, snaps; a smaller one decays at `rate` per second. */
const SMOOTHING = { maxDistance: 1, maxHeight: 0.15, rate: 15 };

/** One frame's input that the server hasn't acknowledged. */
interface PendingFrame {
  /** Of the "input" message that carries it. */
  readonly seq: number;
  readonly dt: number;
  readonly input: CompleteInput;
  readonly intent: Intent;
  readonly yaw: number;
  readonly pitch: number;
  readonly jump: boolean;
}

const NO_TOOL_INPUT = { toolWheel: 0, toolRotate: undefined };

const isOnFoot = (state: string | undefined): boolean => state === 'ground' || state === 'air';

/** Client-side prediction of the player's movement on foot, with server reconciliation. */
export class MovementPrediction {
  active = false;
  pending: PendingFrame[] = [];
  /** The shown position minus the predicted one; it decays to zero. */
  readonly correction = new V();
  /** How far the last reconciliation moved the predicted position, in metres, and how many have snapped. */
  lastError = 0;
  snaps = 0;
  readonly #now: () => number;
  #actor: Character | undefined;
  #shadow: Character | undefined;
  #reconciledAt = -Infinity;
  #jumpVersion = 0;

  constructor({ now = () => performance.now() }: { readonly now?: () => number } = {}) {
    this.#now = now;
  }

  owns(character: Character): boolean {
    return this.active && character === this.#actor;
  }

  reset(): void {
    this.#stop();
    this.#actor = undefined;
    this.#shadow = undefined;
    this.correction.set(0, 0, 0);
  }

  /** Moves the character by one frame of input. `seq` is that of the next "input" message. */
  advance(
    character: Character,
    intent: Intent | undefined,
    dt: number,
    seq: number,
    jumpVersion: number,
  ): void {
    const shadow = this.#shadow;
    if (!shadow || !intent || !this.owns(character) || !isOnFoot(character.state)) return;
    if (
      this.#now() - this.#reconciledAt > LIMITS.inputTimeoutMs ||
      this.pending.length >= MAX_PENDING_FRAMES
    ) {
      this.#stop();
      return;
    }
    const { yaw = 0, pitch = 0 } = intent;
    const last = this.pending.at(-1);
    const input = {
      ...inputOf(intent),
      ...newToolInput(intent, last?.seq === seq ? last.intent : undefined),
    };
    const jump = jumpVersion !== this.#jumpVersion;
    const frame = { seq, dt: clamp(dt, 0, MAX_FRAME_SECONDS), input, intent, yaw, pitch, jump };
    this.#jumpVersion = jumpVersion;
    const { moveX, moveY, lean, sprint, crouch, prone, aim, controlActions } = input;
    // For the animations. The character's actions are the server's.
    Object.assign(character.input, { moveX, moveY, lean, sprint, crouch, prone, aim, controlActions });
    if (!simulate(shadow, frame)) {
      this.#stop();
      return;
    }
    this.pending.push(frame);
    this.#show(character, shadow, dt);
  }

  /** Restarts from the server's state, and replays the inputs after `ack`. */
  reconcile(character: Character, fields: CharacterFields, ack: number, jumpVersion: number): void {
    const canPredict = character.alive && fields.transform && isOnFoot(fields.pose?.state);
    if (!canPredict || character !== this.#actor) this.reset();
    if (!canPredict) return;
    const wasActive = this.active;
    const before = this.#shadow;
    if (!wasActive) this.#jumpVersion = jumpVersion;
    this.#actor = character;
    this.#reconciledAt = this.#now();
    this.pending = this.pending.filter(({ seq }) => seq > ack);
    const shadow = createShadow(character, fields);
    this.#shadow = shadow;
    if (!this.pending.every((frame) => simulate(shadow, frame))) {
      this.#stop();
      return;
    }
    this.active = true;
    this.lastError = wasActive && before ? before.pos.distanceTo(shadow.pos) : 0;
    const { correction } = this;
    correction.subVectors(character.pos, shadow.pos);
    const glides =
      wasActive &&
      correction.length() < SMOOTHING.maxDistance &&
      Math.abs(correction.y) < SMOOTHING.maxHeight;
    if (glides) correction.y = 0;
    else correction.set(0, 0, 0);
    if (wasActive && !glides) this.snaps++;
    this.#show(character, shadow, 0);
  }

  #stop(): void {
    this.active = false;
    this.pending = [];
  }

  #show(character: Character, shadow: Character, dt: number): void {
    const { state, stamina, sprinting, aimT, crouch, prone, lean, moving } = shadow;
    this.correction.multiplyScalar(Math.exp(-SMOOTHING.rate * dt));
    character.pos.addVectors(shadow.pos, this.correction);
    // The shadow is already clear of walls, or slides out of them.
    const distance = this.correction.length();
    if (distance > 0) {
      const limit = { from: shadow.pos, distance, seconds: dt };
      character.world.pushOut(character.pos, shadow.bodyHeight, shadow.radius, undefined, limit);
      if (isFar(shadow.pos, character.pos, distance)) character.pos.copy(shadow.pos);
    }
    Object.assign(character, { state, stamina, sprinting, aimT, crouch, prone, lean, moving });
    character.controllerState = controllerMemory(shadow.controllerState);
    character.vel.copy(shadow.vel);
    character.moveVel.copy(shadow.moveVel);
    character.updateHitbox();
  }
}

/** The input that the server will give the character. */
const inputOf = ({
  moveX = 0,
  moveY = 0,
  lean = 0,
  sprint = false,
  aim,
  crouch = false,
  prone = false,
  useTool = false,
  fire = false,
  fire2 = false,
  up = false,
  down = false,
  controlActions,
}: Intent): Omit<CompleteInput, 'toolWheel' | 'toolRotate'> => ({
  moveX,
  moveY,
  lean,
  sprint,
  aim: aim === true,
  crouch,
  prone,
  useTool,
  fire,
  fire2,
  up,
  down,
  controlActions: { ...controlActions },
});

/**
 * What the tool's controls did in this frame. In the intents they add up until one is sent, and the server gives the sum to
 * one step.
 */
function newToolInput(
  { toolWheel = 0, toolRotate: [x, y] = [0, 0] }: Intent,
  { toolWheel: knownWheel = 0, toolRotate: [knownX, knownY] = [0, 0] }: Intent = {},
): Pick<CompleteInput, 'toolWheel' | 'toolRotate'> {
  const [dx, dy] = [x - knownX, y - knownY];
  return {
    toolWheel: Math.sign(toolWheel) - Math.sign(knownWheel),
    toolRotate: dx || dy ? [dx, dy] : undefined,
  };
}

/** Returns whether the shadow is still on foot. */
function simulate(shadow: Character, { input, yaw, pitch, jump, dt }: PendingFrame): boolean {
  Object.assign(shadow.input, input);
  shadow.yaw = yaw;
  shadow.pitch = pitch;
  if (jump) shadow.jump();
  // The tolerance keeps a frame of 1/60 s in one step, as on the server.
  const steps = Math.max(1, Math.ceil(dt * SUBSTEPS_PER_SECOND - 1e-6));
  const step = dt / steps;
  for (let count = 0; count < steps && isOnFoot(shadow.state); count++) {
    shadow.updateCrouch(step);
    shadow.updateLean(step);
    shadow.stateT += step;
    prepareMovement(shadow, step);
    shadow.moveVel.set(0, 0, 0);
    shadow.moving = false;
    stepMovement(shadow, step);
    Object.assign(shadow.input, NO_TOOL_INPUT);
  }
  return isOnFoot(shadow.state);
}
