import { PITCH_LIMIT } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { fieldsOf, type PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { type PerspectiveCamera, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';
import { BUILTIN_CAMERAS } from '#simulation/controls/builtinCameras.ts';
import { SIDE_CLEARANCE } from '#simulation/controls/cameraClearance.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import { synchronous } from '#simulation/controls/synchronous.ts';
import {
  THIRD_SETTINGS,
  type ThirdPlacement,
  thirdPlacement,
} from '#simulation/controls/thirdPersonCamera.ts';
import type { Facing } from '#simulation/controls/vehicleController.ts';
import { AIM_RANGE, MAX_EYE_OFFSET } from '#simulation/controls/viewLimits.ts';
import { MIN_OWN_HULL_DISTANCE } from '#simulation/rays/hitscan.ts';
import { bodyPosition } from './bodyPosition.ts';
import { type CameraMethod, cameraCallback } from './cameraCallback.ts';
import { cameraContext } from './cameraContext.ts';
import { applyCameraPose, type ValidatedPose, validateCameraPose } from './cameraPose.ts';
import type { CameraWorld } from './cameraWorld.ts';
import { SteadyFacing } from './steadyFacing.ts';

/** In metres: the aim distance when the ray only hits something beside the character. */
const DEFAULT_AIM_DISTANCE = 60;
/** In metres: the horizontal distance within which a camera counts as at the eyes. */
const EYE_TOLERANCE = 0.05;
/** Metres. */
const WATER_CLEARANCE = 0.25;
/** In metres: a camera beside the character can't aim at anything nearer to the eyes. */
const MIN_FOLLOW_DISTANCE = 0.85;
/** A camera that orbits the character moves as it turns. */
const FOLLOW_ITERATIONS = 3;

function validateFacing(result: unknown): Facing | undefined {
  if (result === undefined || result === null) return undefined;
  const { yaw, pitch } = fieldsOf(result);
  if (typeof yaw !== 'number' || typeof pitch !== 'number' || !Number.isFinite(yaw + pitch)) {
    throw new Error('Camera look must return finite facing');
  }
  return { yaw, pitch };
}

const UP = new V(0, 1, 0);
const from = new V();
const direction = new V();
const eye = new V();
const quaternion = new Quaternion();

/** The point under the crosshair, in a vector that the next call overwrites. */
function crosshairTarget(
  character: CharacterState,
  world: CameraWorld,
  { position, rotation, aimSkip }: ValidatedPose,
): V {
  from.set(...position);
  direction.set(0, 0, -1).applyQuaternion(quaternion.set(...rotation));
  const hit = world.hitscan(from, direction, AIM_RANGE, character);
  if (hit.boat && hit.boat === character.boat && hit.distance < aimSkip + MIN_OWN_HULL_DISTANCE) {
    // The hull around the character doesn't stop their shots.
    from.addScaledVector(direction, aimSkip);
    return from.copy(world.hitscan(from, direction, AIM_RANGE, character).point);
  }
  return hit.distance > aimSkip
    ? from.copy(hit.point)
    : from.addScaledVector(direction, DEFAULT_AIM_DISTANCE);
}

/** Runs one camera controller for one character at a time: holds its state and aims the character where it looks. */
export class CameraRig {
  readonly id: string;
  readonly definition: CameraController;
  state: PlainRecord;
  /** The character being followed. */
  activeActor: CharacterState | undefined;
  /** World time at which the camera last advanced. */
  advancedAt: number | undefined;
  /** The last rendered pose. */
  lastPose: ValidatedPose | undefined;
  readonly #facing = new SteadyFacing();
  /** Why the camera could not be created. Every call throws the reason. */
  readonly #failure: { readonly reason: unknown } | undefined;

  constructor(id: string, definition: CameraController) {
    this.id = id;
    this.definition = definition;
    this.state = {};
    try {
      this.state = controllerMemory(synchronous(definition.create?.() ?? {}));
    } catch (reason) {
      this.#failure = { reason };
    }
  }

  get label(): string {
    return this.definition.label ?? this.id;
  }

  call<Result = unknown>(
    character: CharacterState,
    world: CameraWorld,
    method: CameraMethod,
    extra?: readonly unknown[],
    validate?: (result: unknown) => Result,
  ): Result {
    if (this.#failure) throw this.#failure.reason;
    try {
      return cameraCallback(character, world, this.definition, this.state, method, extra, validate);
    } finally {
      // Copy the state, so that a reference kept from the call can no longer mutate it.
      this.state = controllerMemory(this.state);
    }
  }

  activate(character: CharacterState, world: CameraWorld): void {
    if (this.activeActor !== character) this.dispose(world);
    this.activeActor = character;
    this.#facing.reset();
    this.call(character, world, 'activate');
  }

  /** Applies a mouse delta in pixels; `sensitivity` is in radians per pixel. */
  look(character: CharacterState, dx: number, dy: number, sensitivity: number, world: CameraWorld): void {
    const pointer = Object.freeze({ dx, dy, sensitivity });
    const facing = this.call(character, world, 'look', [pointer], validateFacing);
    if (!facing) return;
    character.yaw = facing.yaw;
    character.pitch = clamp(facing.pitch, -PITCH_LIMIT, PITCH_LIMIT);
  }

  /** Returns the current pose. The camera advances at most once per world time, however often this is called. */
  pose(character: CharacterState, world: CameraWorld, dt = 0): ValidatedPose {
    const passed = dt > 0 && this.advancedAt === world.time ? 0 : dt;
    const pose = this.call(character, world, 'update', [passed], (result) =>
      validateCameraPose(result, character),
    );
    if (dt > 0) this.advancedAt = world.time;
    return pose;
  }

  /** Aims the character at the centre of the screen. */
  aim(character: CharacterState, world: CameraWorld, dt = 0): void {
    const pose = this.pose(character, world, dt);
    character.firingView = this.id;
    const { aim } = this.definition;
    if (aim !== 'screen') {
      character.cameraAimPoint = undefined;
      character.cameraEyeOffset = aim === 'forward' ? this.#eyeOffset(character, pose.position) : 0;
      return;
    }
    const target = crosshairTarget(character, world, pose);
    // The eyes of someone who leans or lies move as they turn.
    const { y } = eyeWorld(character, eye);
    const axis = bodyPosition(character, eye).setY(y);
    character.faceToward(this.#facing.settle(target, axis, direction, dt));
    character.aimPoint = (character.aimPoint ?? new V()).copy(target);
    character.cameraAimPoint = character.aimPoint;
    character.cameraEyeOffset = 0;
  }

  /** Turns the camera, but not the character, until its crosshair is where that of `other` is. */
  follow(other: CameraRig, character: CharacterState, sensitivity: number, world: CameraWorld): void {
    const pose = other.pose(character, world);
    const target = crosshairTarget(character, world, { ...pose, aimSkip: MIN_FOLLOW_DISTANCE }).clone();
    for (let n = 0; n < FOLLOW_ITERATIONS; n++) {
      const { position, rotation } = this.pose(character, world);
      const { x, y, z } = from
        .copy(target)
        .sub(eye.set(...position))
        .applyQuaternion(quaternion.set(...rotation).invert());
      const dx = Math.atan2(x, -z) / sensitivity;
      const dy = -Math.atan2(y, Math.hypot(x, z)) / sensitivity;
      this.call(character, world, 'look', [Object.freeze({ dx, dy, sensitivity })], validateFacing);
    }
  }

  #eyeOffset(character: CharacterState, [x, y, z]: ValidatedPose['position']): number {
    eyeWorld(character, eye);
    const isThere = Math.hypot(x - eye.x, z - eye.z) <= EYE_TOLERANCE;
    return isThere ? clamp(y - eye.y, -MAX_EYE_OFFSET, MAX_EYE_OFFSET) : 0;
  }

  apply(character: CharacterState, camera: PerspectiveCamera, dt: number, world: CameraWorld): void {
    this.lastPose = this.pose(character, world, dt);
    applyCameraPose(camera, this.lastPose);
  }

  showsBody(): boolean {
    return this.lastPose?.body ?? this.definition.aim === 'screen';
  }

  showsHands(): boolean {
    return this.lastPose?.hands ?? this.definition.aim === 'forward';
  }

  dispose(world: CameraWorld): void {
    const { activeActor } = this;
    this.activeActor = undefined;
    if (activeActor) this.call(activeActor, world, 'dispose');
  }
}

export class FirstPersonRig extends CameraRig {
  static readonly id = 'first';
  static readonly label = 'First person';

  constructor() {
    super(FirstPersonRig.id, BUILTIN_CAMERAS.first);
  }
}

/** The over-the-shoulder camera; exposes its placement. */
export class ThirdPersonRig extends CameraRig {
  static readonly id = 'third';
  static readonly label = 'Third person';
  static readonly settings = THIRD_SETTINGS;

  constructor(definition: CameraController = BUILTIN_CAMERAS.third) {
    super(ThirdPersonRig.id, definition);
  }

  get yaw(): number {
    return Number(this.state.yaw);
  }
  set yaw(value: number) {
    this.state.yaw = value;
  }
  get pitch(): number {
    return Number(this.state.pitch);
  }
  set pitch(value: number) {
    this.state.pitch = value;
  }

  /** The camera stays above the water while the character's eyes are. */
  override pose(character: CharacterState, world: CameraWorld, dt?: number): ValidatedPose {
    const pose = super.pose(character, world, dt);
    const [x, y, z] = pose.position;
    const lowest = world.waveHeight(x, z) + WATER_CLEARANCE;
    if (y >= lowest || eyeWorld(character, eye).y < world.waveHeight(eye.x, eye.z)) return pose;
    direction.set(x, lowest, z).sub(eye);
    const distance = direction.length();
    const jetty = world.rayStatic(eye, direction.divideScalar(distance || 1), distance + WATER_CLEARANCE);
    const room = jetty ? Math.max(0, jetty.t - WATER_CLEARANCE) : distance;
    eye.addScaledVector(direction, Math.min(room, distance));
    // The way to the camera may lead along the underside.
    const underside = world.rayStatic(eye, UP, SIDE_CLEARANCE);
    if (underside) eye.y -= SIDE_CLEARANCE - underside.t;
    return { ...pose, position: eye.toArray() };
  }

  place(character: CharacterState, world: CameraWorld): ThirdPlacement {
    const { context, expire } = cameraContext(character, world);
    try {
      return thirdPlacement(context, this.state as Parameters<typeof thirdPlacement>[1]);
    } finally {
      expire();
    }
  }
}
