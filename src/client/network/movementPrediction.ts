import { V } from '#core/vector.ts';
import { LIMITS } from '#session/protocol/protocol.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { isOnFoot } from '#simulation/characters/movement/movementHost.ts';
import { isFar } from '#simulation/characters/movement/pushLimit.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import type { Intent } from '#simulation/playerInput/intent.ts';
import { inputOf, type PendingInput, simulate } from './pendingInput.ts';
import type { CharacterFields, Transform } from './replicas/characterFields.ts';
import { saneVector } from './replicas/interpolation.ts';
import { createShadow } from './shadowCharacter.ts';

const MAX_PENDING_INPUTS = 180;
/**
 * A larger error, in metres, snaps; a smaller one decays at `rate` per second, in the water slower than one swims. Whoever
 * lands after a jump from a fast boat is `maxLanding` behind.
 */
const SMOOTHING = { maxDistance: 1, maxLanding: 4, maxHeight: 0.15, rate: 15, swimRate: 4 };

/** m/s from which a boat is drawn far behind where the server has it. */
const MOVING_BOAT = 1;

/** Metres by which adding the correction may change its length. */
const ROUNDING = 1e-4;

/** What moves the camera, beside the position. */
type BlendedPose = Pick<Character, 'aimT' | 'crouch' | 'prone' | 'lean'>;
const STILL: BlendedPose = { aimT: 0, crouch: 0, prone: 0, lean: 0 };

/**
 * Client-side prediction of the player's movement on foot, with server reconciliation. It takes the server's steps, one
 * for each input, because steps of another length would end elsewhere. Frames are drawn between the last two.
 */
export class MovementPrediction {
  active = false;
  pending: PendingInput[] = [];
  /** The shown position minus the predicted one, or a swimmer's minus the server's; it decays to zero. */
  readonly correction = new V();
  /** How far the last reconciliation moved the predicted position, in metres, and how many have snapped. */
  lastError = 0;
  snaps = 0;
  /** Whether the character jumped on a moving boat. Until it lands, it is drawn in the past, like the boat. */
  isCarried = false;
  readonly #now: () => number;
  readonly #beforeStep: (body: Character) => void;
  readonly #afterStep: (body: Character) => void;
  #actor: Character | undefined;
  #shadow: Character | undefined;
  /** What the last step has changed, and how much of it is drawn. */
  readonly #move = new V();
  #poseChange = STILL;
  #part = 1;
  readonly #drawnPos = new V();
  #reconciledAt = -Infinity;
  /** When the character last followed the server, in the water or above a moving boat. */
  #followedAt = -Infinity;
  /** When the character last jumped from the deck of a boat that hardly moves. */
  #jumpedAt = -Infinity;

  /** `beforeStep` moves what the server moves before the body, and `afterStep` does what it does to the body then. */
  constructor({
    now = () => performance.now(),
    beforeStep = () => {},
    afterStep = () => {},
  }: {
    readonly now?: () => number;
    readonly beforeStep?: (body: Character) => void;
    readonly afterStep?: (body: Character) => void;
  } = {}) {
    this.#now = now;
    this.#beforeStep = beforeStep;
    this.#afterStep = afterStep;
  }

  owns(character: Character): boolean {
    return this.active && character === this.#actor;
  }

  /** Whether the character isn't to follow the server: on foot it also stays where it is while snapshots are missing. */
  places(character: Character): boolean {
    return character === this.#actor && (this.active || isOnFoot(character.state));
  }

  /** Whether snapshots have been missing for so long that the player had better stand still. */
  get isCutOff(): boolean {
    return this.active && this.#now() - this.#reconciledAt > LIMITS.inputTimeoutMs;
  }

  /** Whether the character is still drawn on its way up from a deck, which the server's has left long before. */
  get #leavesDeck(): boolean {
    return this.#now() - this.#jumpedAt < LIMITS.inputTimeoutMs;
  }

  reset(): void {
    this.#stop();
    this.#actor = undefined;
    this.#shadow = undefined;
    this.#move.set(0, 0, 0);
    this.#poseChange = STILL;
    this.correction.set(0, 0, 0);
  }

  /** Takes one step with an input that is being sent. */
  advance(character: Character, intent: Intent, seq: number): void {
    const input = inputOf(intent);
    const { moveX, moveY, lean, sprint, crouch, prone, aim, controlActions } = input;
    // For the animations, and cameras with keys of their own. The character's actions are the server's.
    Object.assign(character.input, { moveX, moveY, lean, sprint, crouch, prone, aim, controlActions });
    const shadow = this.#shadow;
    if (!shadow || !this.owns(character) || !character.alive) return;
    if (this.pending.length >= MAX_PENDING_INPUTS) {
      this.#stop();
      standStill(character);
      return;
    }
    const { yaw = 0, pitch = 0 } = intent;
    const pending = { seq, input, yaw, pitch, jump: intent.actions?.includes('jump') === true };
    if (this.#step(shadow, pending)) {
      this.pending.push(pending);
      // The movement controller may turn the player, whose view the server takes from the next input.
      character.yaw = shadow.yaw;
    } else this.#stop();
  }

  /** Draws the character in a part of the last step, `dt` seconds after the last frame. */
  show(character: Character, part: number, dt: number): void {
    if (this.isCutOff) {
      standStill(character);
      return;
    }
    this.#part = part;
    if (this.#shadow && this.owns(character)) this.#show(character, this.#shadow, dt);
    else this.correction.multiplyScalar(Math.exp(-SMOOTHING.swimRate * dt));
  }

  /** Restarts from the server's state, and replays the inputs after `ack`. */
  reconcile(character: Character, fields: CharacterFields, ack: number): void {
    const { transform, pose } = fields;
    const leavesBoat = Math.abs(character.boat?.speed ?? 0) > MOVING_BOAT;
    this.isCarried = pose?.state === 'air' && (this.isCarried || leavesBoat);
    if (this.isCarried) this.#followedAt = this.#now();
    else if (character.boat && pose?.state === 'air') this.#jumpedAt = this.#now();
    const canPredict = character.alive && transform && isOnFoot(pose?.state) && !this.isCarried;
    const swims = transform && pose?.state === 'swim';
    if (!(canPredict || swims) || character !== this.#actor) this.reset();
    if (swims) this.#swim(character, transform);
    if (!canPredict) return;
    const wasActive = this.active;
    const hasFollowed = this.#now() - this.#followedAt < LIMITS.inputTimeoutMs;
    const before = this.#shadow;
    this.#actor = character;
    this.#reconciledAt = this.#now();
    this.pending = this.pending.filter(({ seq }) => seq > ack);
    const shadow = createShadow(character, fields);
    this.#shadow = shadow;
    if (!this.pending.every((input) => this.#step(shadow, input))) {
      this.#stop();
      return;
    }
    this.active = true;
    this.lastError = wasActive && before ? before.pos.distanceTo(shadow.pos) : 0;
    const { correction } = this;
    correction.subVectors(character.pos, this.#place(shadow));
    // A package may throw the player into the air, as a jump pad does. The eyes follow gradually.
    const isThrown = before?.state === 'ground' && shadow.state === 'air';
    if (hasFollowed || isThrown) correction.y = 0;
    const glides =
      (wasActive || hasFollowed || this.#leavesDeck) &&
      correction.length() < (hasFollowed ? SMOOTHING.maxLanding : SMOOTHING.maxDistance) &&
      (this.#leavesDeck || Math.abs(correction.y) < SMOOTHING.maxHeight);
    if (!glides) correction.set(0, 0, 0);
    else if (!this.#leavesDeck) correction.y = 0;
    if (wasActive && !glides) this.snaps++;
    this.#show(character, shadow, 0);
  }

  /** Leaves a swimmer to the server. They were ahead of it by up to a round trip, which decays. */
  #swim(character: Character, { position }: Transform): void {
    if (this.active) {
      const { correction } = this;
      saneVector(position, correction).subVectors(character.pos, correction).setY(0);
      if (correction.length() > SMOOTHING.maxDistance) correction.set(0, 0, 0);
    }
    this.#stop();
    this.#actor = character;
    this.#followedAt = this.#now();
  }

  #stop(): void {
    this.active = false;
    this.pending = [];
  }

  #step(shadow: Character, input: PendingInput): boolean {
    this.#move.copy(shadow.pos).negate();
    const before = poseOf((name) => shadow[name]);
    this.#beforeStep(shadow);
    const canGoOn = simulate(shadow, input);
    this.#afterStep(shadow);
    this.#move.add(shadow.pos);
    this.#poseChange = poseOf((name) => shadow[name] - before[name]);
    return canGoOn;
  }

  /** Where the shadow is drawn: on the way of its last step. */
  #place({ pos }: Character): V {
    return this.#drawnPos.copy(pos).addScaledVector(this.#move, this.#part - 1);
  }

  #show(character: Character, shadow: Character, dt: number): void {
    const { stamina, sprinting, moving } = shadow;
    // Aboard, the model hangs under a boat, which only the server's state names.
    const state = shadow.state === 'deck' ? character.state : shadow.state;
    const pos = this.#place(shadow);
    const missing = Math.max(0, 1 - this.#part);
    const pose = poseOf((name) => shadow[name] - this.#poseChange[name] * missing);
    this.correction.multiplyScalar(Math.exp(-SMOOTHING.rate * dt));
    character.pos.addVectors(pos, this.correction);
    // The steps are clear of walls, or slide out of them. Above a deck, the hull isn't in the way.
    const distance = this.correction.length();
    if (distance > 0 && !this.#leavesDeck) {
      const limit = { from: pos, distance, seconds: dt };
      character.world.pushOut(character.pos, shadow.bodyHeight, shadow.radius, undefined, limit);
      if (isFar(pos, character.pos, distance + ROUNDING)) character.pos.copy(pos);
    }
    Object.assign(character, { ...pose, state, stamina, sprinting, moving });
    character.controllerState = controllerMemory(shadow.controllerState);
    character.vel.copy(shadow.vel);
    character.moveVel.copy(shadow.moveVel);
    character.updateHitbox();
  }
}

/** Until the next snapshot, without walking on the spot. */
function standStill(character: Character): void {
  character.moving = false;
  character.moveVel.set(0, 0, 0);
}

const poseOf = (value: (name: keyof BlendedPose) => number): BlendedPose => ({
  aimT: value('aimT'),
  crouch: value('crouch'),
  prone: value('prone'),
  lean: value('lean'),
});
