import { PITCH_LIMIT } from '#content/stock/character.ts';
import { isFiniteNumber, isNumberList, isVector3Tuple } from '#core/checks.ts';
import { clamp, wrapAngle } from '#core/math.ts';
import { fieldsOf } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { CharacterInput } from '../controls/characterInput.ts';
import type { ControlledWorld } from '../controls/vehicleSelection.ts';
import { MAX_EYE_OFFSET } from '../controls/viewLimits.ts';
import { feetOf } from '../inventory/feet.ts';
import { cameraAimPolicy } from './cameraAimPolicy.ts';
import {
  act,
  actionAllowed,
  type ControlledCharacter,
  type DrivenWorld,
  isBodyAction,
  isInputLocked,
  pullTrigger,
  releaseInput,
} from './characterActions.ts';
import { hasAction, profileFor, sanitizeControlActions } from './inputProfiles.ts';
import { type BodyAction, INTENT_AXES, INTENT_BUTTONS } from './intent.ts';

const MAX_ACTIONS_PER_INTENT = 16;
const MAX_QUEUED_ACTIONS = 32;
/** Metres. */
const MAX_AIM_DISTANCE = 1500;
/** The limit on mouse movement accumulated between steps. */
const MAX_TOOL_ROTATION_PIXELS = 400;

type Pending = Partial<CharacterInput>;

/**
 * Drives a character from remote intents, which may arrive between steps at any rate. Intents are untrusted and are
 * limited to what a local player could do.
 */
export class IntentController<Body extends ControlledCharacter = ControlledCharacter> {
  readonly c: Body;
  readonly world: DrivenWorld & ControlledWorld;
  /** Held input, kept until another intent changes it. */
  pending: Pending = {};
  /** One-shot actions queued for the next step. */
  actions: BodyAction[] = [];
  wasFiring = false;
  isPulledEarly = false;
  /** The input profile that the pending input belongs to. */
  profile: string | undefined;
  slot: number | undefined;
  yaw: number | undefined;
  pitch: number | undefined;
  pendingView: string | undefined;
  toolWheel = 0;
  toolRotate: [dx: number, dy: number] | undefined;
  aimPoint: V | undefined;
  cameraAim: V | undefined;
  cameraEyeOffset = 0;

  constructor(character: Body, world: DrivenWorld & ControlledWorld) {
    this.c = character;
    this.world = world;
  }

  /** Accepts the valid fields of an intent and ignores the rest. */
  submit(intent: unknown = {}): void {
    const sent = fieldsOf(intent);
    this.#followProfile();
    this.#hold(sent);
    this.#look(sent);
    this.#use(sent);
  }

  #followProfile(): void {
    const { id } = profileFor(this.c);
    if (id === this.profile) return;
    this.clearInput();
    this.profile = id;
  }

  #hold(sent: Record<string, unknown>): void {
    const { pending } = this;
    pending.controlActions = sanitizeControlActions(this.c, fieldsOf(sent.controlActions), sent);
    for (const name of INTENT_AXES) {
      const value = sent[name];
      if (isFiniteNumber(value)) pending[name] = clamp(value, -1, 1);
    }
    for (const name of INTENT_BUTTONS) {
      const value = sent[name];
      if (typeof value === 'boolean') pending[name] = value;
    }
  }

  #look({ yaw, pitch, firingView, cameraEyeOffset, aim, cameraAim }: Record<string, unknown>): void {
    // An intent from before the client saw its character get in would turn an aircraft towards the old view.
    const isStale = this.c.inVehicle && typeof aim === 'boolean';
    if (isFiniteNumber(yaw) && !isStale) this.yaw = wrapAngle(yaw);
    if (isFiniteNumber(pitch) && !isStale) this.pitch = clamp(pitch, -PITCH_LIMIT, PITCH_LIMIT);
    if (isFiniteNumber(cameraEyeOffset))
      this.cameraEyeOffset = clamp(cameraEyeOffset, -MAX_EYE_OFFSET, MAX_EYE_OFFSET);
    if (typeof firingView === 'string' && this.#mayUseView(firingView)) this.pendingView = firingView;
    this.aimPoint = this.#point(aim) ?? this.aimPoint;
    this.cameraAim = cameraAim === null ? undefined : (this.#point(cameraAim) ?? this.cameraAim);
  }

  /** Allows the mode's cameras and their scope views. */
  #mayUseView(id: string): boolean {
    const { packages, modeClass } = this.world;
    if (cameraAimPolicy(this.world, id) === undefined) return false;
    const views = modeClass?.views ?? ['first'];
    return views.some(
      (view) =>
        view === id ||
        (cameraAimPolicy(this.world, view) && packages.controls.get('cameras', view).scopeView === id),
    );
  }

  #point(value: unknown): V | undefined {
    if (!isVector3Tuple(value)) return undefined;
    const point = new V().fromArray(value);
    const { x, z } = feetOf(this.c, new V());
    return Math.hypot(point.x - x, point.z - z) < MAX_AIM_DISTANCE ? point : undefined;
  }

  #use({ slot, toolWheel, toolRotate, actions }: Record<string, unknown>): void {
    const { c } = this;
    const hasSlots = c.inVehicle || profileFor(c).weapons;
    if (hasSlots && Number.isInteger(slot) && Number(slot) >= 1 && Number(slot) <= 10)
      this.slot = Number(slot);
    if (isFiniteNumber(toolWheel)) this.toolWheel = Math.sign(toolWheel);
    if (isNumberList(toolRotate, 2)) {
      const [dx, dy] = this.toolRotate ?? [0, 0];
      const sum = (before: number, more = 0) =>
        clamp(before + more, -MAX_TOOL_ROTATION_PIXELS, MAX_TOOL_ROTATION_PIXELS);
      this.toolRotate = [sum(dx, toolRotate[0]), sum(dy, toolRotate[1])];
    }
    if (!Array.isArray(actions)) return;
    for (const action of actions.slice(0, MAX_ACTIONS_PER_INTENT)) {
      if (this.actions.length >= MAX_QUEUED_ACTIONS) return;
      if (isBodyAction(action) && actionAllowed(c, action)) this.actions.push(action);
    }
  }

  /** Called once per simulation step. */
  update(): void {
    if (this.#control()) this.#pullTrigger();
  }

  /** Applies what was submitted between two simulation steps. The trigger and the tool's wheel wait for the next one. */
  updateBetweenSteps(): void {
    const { toolWheel, toolRotate } = this;
    this.toolWheel = 0;
    this.toolRotate = undefined;
    if (this.#control()) Object.assign(this, { toolWheel, toolRotate });
  }

  /** Returns whether the character takes the input. */
  #control(): boolean {
    const { c, world } = this;
    if (!world.playing || !c.alive) {
      this.clearInput();
      return false;
    }
    this.#turn();
    if (isInputLocked(world, c)) {
      this.#releaseAll();
      return false;
    }
    if (this.slot !== undefined) c.equipSlot(this.slot);
    this.slot = undefined;
    this.#moveBody();
    // Clear the queue first, so that an action that throws is not retried.
    const actions = this.actions;
    this.actions = [];
    for (const action of actions) act(c, world, action);
    return true;
  }

  #turn(): void {
    const { c, pendingView, yaw, pitch, aimPoint, cameraAim } = this;
    if (pendingView !== undefined) c.firingView = pendingView;
    if (yaw !== undefined) c.yaw = yaw;
    if (pitch !== undefined) c.pitch = pitch;
    // Whatever turns the character later, such as boarding a boat, counts until the next intent.
    this.yaw = undefined;
    this.pitch = undefined;
    const policy = cameraAimPolicy(this.world, c.firingView);
    c.cameraEyeOffset = policy === 'forward' ? this.cameraEyeOffset : 0;
    if (aimPoint) c.aimPoint?.copy(aimPoint);
    if (policy === 'screen' && cameraAim) c.cameraAimPoint = (c.cameraAimPoint ?? new V()).copy(cameraAim);
    else c.cameraAimPoint = undefined;
  }

  /** Applies the held input that the profile allows. */
  #moveBody(): void {
    const { c, pending, toolWheel, toolRotate } = this;
    const { input, inVehicle } = c;
    const profile = profileFor(c);
    Object.assign(input, pending, { toolWheel, toolRotate });
    this.toolWheel = 0;
    this.toolRotate = undefined;
    if (!hasAction(profile, 'moveX')) input.moveX = 0;
    if (!hasAction(profile, 'moveY')) input.moveY = 0;
    if (inVehicle) {
      for (const name of ['fire', 'fire2', 'up', 'down'] as const) input[name] &&= hasAction(profile, name);
      return;
    }
    if (!hasAction(profile, 'lean')) input.lean = 0;
    for (const name of ['sprint', 'crouch', 'prone', 'aim'] as const)
      input[name] &&= hasAction(profile, name);
    input.useTool &&= hasAction(profile, 'fire');
    input.fire &&= profile.weapons && hasAction(profile, 'fire');
  }

  #pullTrigger(): void {
    const { c } = this;
    if (c.inVehicle) return;
    const isFiring = c.input.fire === true;
    const isPulled = this.isPulledEarly || (isFiring && !this.wasFiring);
    this.isPulledEarly = pullTrigger(c, isPulled, isFiring);
    this.wasFiring = isFiring;
  }

  #releaseAll(): void {
    const { input } = this.c;
    releaseInput(input);
    input.prone = false;
    this.pending = {};
    this.actions = [];
    this.wasFiring = false;
    this.isPulledEarly = false;
    this.slot = undefined;
    this.toolWheel = 0;
    this.toolRotate = undefined;
  }

  /** Discards all submitted input. */
  clearInput(): void {
    this.#releaseAll();
    this.yaw = undefined;
    this.pitch = undefined;
    this.pendingView = undefined;
    this.aimPoint = undefined;
    this.cameraAim = undefined;
    this.cameraEyeOffset = 0;
    this.c.cameraAimPoint = undefined;
    this.c.cameraEyeOffset = 0;
  }
}
