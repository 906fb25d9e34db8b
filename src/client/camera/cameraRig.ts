import { PITCH_LIMIT } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { isRecord, type PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { type PerspectiveCamera, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';
import { BUILTIN_CAMERAS } from '#simulation/controls/builtinCameras.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import { synchronous } from '#simulation/controls/synchronous.ts';
import {
  THIRD_SETTINGS,
  type ThirdPlacement,
  thirdPlacement,
} from '#simulation/controls/thirdPersonCamera.ts';
import { type CameraMethod, cameraCallback } from './cameraCallback.ts';
import { cameraContext } from './cameraContext.ts';
import { applyCameraPose, type ValidatedPose, validateCameraPose } from './cameraPose.ts';
import type { CameraWorld } from './cameraWorld.ts';

/** In metres: the length of the aim ray, and the aim distance when it hits nothing. */
const AIM_RANGE = 900;
const DEFAULT_AIM_DISTANCE = 60;
/** In metres: the horizontal distance within which a camera counts as at the eyes, and its maximum vertical offset. */
const EYE_TOLERANCE = 0.05;
const MAX_EYE_OFFSET = 0.7;

interface Facing {
  readonly yaw: number;
  readonly pitch: number;
}

function validateFacing(result: unknown): Facing | undefined {
  if (result === undefined || result === null) return undefined;
  const { yaw, pitch } = isRecord(result) ? result : {};
  if (typeof yaw !== 'number' || typeof pitch !== 'number' || !Number.isFinite(yaw + pitch)) {
    throw new Error('Camera look must return finite facing');
  }
  return { yaw, pitch };
}

const from = new V();
const direction = new V();
const eye = new V();
const quaternion = new Quaternion();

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

  constructor(id: string, definition: CameraController) {
    this.id = id;
    this.definition = definition;
    this.state = controllerMemory(synchronous(definition.create?.() ?? {}));
  }

  get label(): string {
    return this.definition.label ?? this.id;
  }

  call<Result = unknown>(
    person: CharacterState,
    world: CameraWorld,
    method: CameraMethod,
    extra?: readonly unknown[],
    validate?: (result: unknown) => Result,
  ): Result {
    try {
      return cameraCallback(person, world, this.definition, this.state, method, extra, validate);
    } finally {
      // Copy the state, so that a reference kept from the call can no longer mutate it.
      this.state = controllerMemory(this.state);
    }
  }

  activate(person: CharacterState, world: CameraWorld): void {
    if (this.activeActor !== person) this.dispose(world);
    this.activeActor = person;
    this.call(person, world, 'activate');
  }

  /** Applies a mouse delta in pixels; `sensitivity` is in radians per pixel. */
  look(person: CharacterState, dx: number, dy: number, sensitivity: number, world: CameraWorld): void {
    const pointer = Object.freeze({ dx, dy, sensitivity });
    const facing = this.call(person, world, 'look', [pointer], validateFacing);
    if (!facing) return;
    person.yaw = facing.yaw;
    person.pitch = clamp(facing.pitch, -PITCH_LIMIT, PITCH_LIMIT);
  }

  /** Returns the current pose. The camera advances at most once per world time, however often this is called. */
  pose(person: CharacterState, world: CameraWorld, dt = 0): ValidatedPose {
    const passed = dt > 0 && this.advancedAt === world.time ? 0 : dt;
    const pose = this.call(person, world, 'update', [passed], (result) => validateCameraPose(result, person));
    if (dt > 0) this.advancedAt = world.time;
    return pose;
  }

  /** Aims the character at the centre of the screen. */
  aim(person: CharacterState, world: CameraWorld, dt = 0): void {
    const { position, rotation, aimSkip } = this.pose(person, world, dt);
    person.firingView = this.id;
    const { aim } = this.definition;
    if (aim !== 'screen') {
      person.cameraAimPoint = undefined;
      person.cameraEyeOffset = aim === 'forward' ? this.#eyeOffset(person, position) : 0;
      return;
    }
    from.set(...position);
    direction.set(0, 0, -1).applyQuaternion(quaternion.set(...rotation));
    const hit = world.hitscan(from, direction, AIM_RANGE, person);
    const target =
      hit.distance > aimSkip ? from.copy(hit.point) : from.addScaledVector(direction, DEFAULT_AIM_DISTANCE);
    person.faceToward(target);
    person.aimPoint = (person.aimPoint ?? new V()).copy(target);
    person.cameraAimPoint = person.aimPoint;
    person.cameraEyeOffset = 0;
  }

  #eyeOffset(person: CharacterState, [x, y, z]: ValidatedPose['position']): number {
    eyeWorld(person, eye);
    const isThere = Math.hypot(x - eye.x, z - eye.z) <= EYE_TOLERANCE;
    return isThere ? clamp(y - eye.y, -MAX_EYE_OFFSET, MAX_EYE_OFFSET) : 0;
  }

  apply(person: CharacterState, camera: PerspectiveCamera, dt: number, world: CameraWorld): void {
    this.lastPose = this.pose(person, world, dt);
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

  place(person: CharacterState, world: CameraWorld): ThirdPlacement {
    const { context, expire } = cameraContext(person, world);
    try {
      return thirdPlacement(context, this.state as Parameters<typeof thirdPlacement>[1]);
    } finally {
      expire();
    }
  }
}
