import { clamp } from '#core/math.ts';
import { isRecord, type PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { type PerspectiveCamera, Quaternion } from '#scene/three.ts';
import { eyeWorld, PITCH_LIMIT } from '#simulation/characters/eyes.ts';
import type { Person } from '#simulation/characters/person.ts';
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
import { applyCameraPose, type CheckedPose, validateCameraPose } from './cameraPose.ts';
import type { CameraWorld } from './cameraWorld.ts';

/** Metres: how far away somebody can aim, and where they aim when there is nothing. */
const AIM_RANGE = 900;
const AIM_AHEAD = 60;
/** Metres: a camera this close to the eyes, seen from above, is in their place; and how much higher it may be. */
const AT_THE_EYES = 0.05;
const EYE_OFFSET = 0.7;

interface Facing {
  readonly yaw: number;
  readonly pitch: number;
}

function checkedFacing(answer: unknown): Facing | undefined {
  if (answer === undefined || answer === null) return undefined;
  const { yaw, pitch } = isRecord(answer) ? answer : {};
  if (typeof yaw !== 'number' || typeof pitch !== 'number' || !Number.isFinite(yaw + pitch)) {
    throw new Error('Camera look must return finite facing');
  }
  return { yaw, pitch };
}

const from = new V();
const along = new V();
const eye = new V();
const turn = new Quaternion();

/** Runs one camera for one body at a time: keeps its state, and makes the body aim where it looks. */
export class CameraRig {
  readonly id: string;
  readonly definition: CameraController;
  state: PlainRecord;
  /** Whom it follows. */
  activeActor: Person | undefined;
  /** The world's time when its own time last went on. */
  advancedAt: number | undefined;
  /** The pose that was last drawn. */
  lastPose: CheckedPose | undefined;

  constructor(id: string, definition: CameraController) {
    this.id = id;
    this.definition = definition;
    this.state = controllerMemory(synchronous(definition.create?.() ?? {}));
  }

  get label(): string {
    return this.definition.label ?? this.id;
  }

  call<Answer = unknown>(
    person: Person,
    world: CameraWorld,
    method: CameraMethod,
    extra?: readonly unknown[],
    validate?: (answer: unknown) => Answer,
  ): Answer {
    try {
      return cameraCallback(person, world, this.definition, this.state, method, extra, validate);
    } finally {
      // Whoever kept the record from the call changes nothing by it any more.
      this.state = controllerMemory(this.state);
    }
  }

  activate(person: Person, world: CameraWorld): void {
    if (this.activeActor !== person) this.dispose(world);
    this.activeActor = person;
    this.call(person, world, 'activate');
  }

  /** The mouse moved by so many pixels, each worth `sensitivity` radians. */
  look(person: Person, dx: number, dy: number, sensitivity: number, world: CameraWorld): void {
    const pointer = Object.freeze({ dx, dy, sensitivity });
    const facing = this.call(person, world, 'look', [pointer], checkedFacing);
    if (!facing) return;
    person.yaw = facing.yaw;
    person.pitch = clamp(facing.pitch, -PITCH_LIMIT, PITCH_LIMIT);
  }

  /** Where it stands now. Its own time goes on once a moment of the world, however often it is asked. */
  pose(person: Person, world: CameraWorld, dt = 0): CheckedPose {
    const passed = dt > 0 && this.advancedAt === world.time ? 0 : dt;
    const pose = this.call(person, world, 'update', [passed], (answer) => validateCameraPose(answer, person));
    if (dt > 0) this.advancedAt = world.time;
    return pose;
  }

  /** Lets the person aim at what it shows in its middle. */
  aim(person: Person, world: CameraWorld, dt = 0): void {
    const { position, rotation, aimSkip } = this.pose(person, world, dt);
    person.firingView = this.id;
    const { aim } = this.definition;
    if (aim !== 'screen') {
      person.cameraAimPoint = undefined;
      person.cameraEyeOffset = aim === 'forward' ? this.#eyeOffset(person, position) : 0;
      return;
    }
    from.set(...position);
    along.set(0, 0, -1).applyQuaternion(turn.set(...rotation));
    const hit = world.hitscan(from, along, AIM_RANGE, person);
    const target = hit.distance > aimSkip ? from.copy(hit.point) : from.addScaledVector(along, AIM_AHEAD);
    person.faceToward(target);
    person.aimPoint = (person.aimPoint ?? new V()).copy(target);
    person.cameraAimPoint = person.aimPoint;
    person.cameraEyeOffset = 0;
  }

  #eyeOffset(person: Person, [x, y, z]: CheckedPose['position']): number {
    eyeWorld(person, eye);
    const isThere = Math.hypot(x - eye.x, z - eye.z) <= AT_THE_EYES;
    return isThere ? clamp(y - eye.y, -EYE_OFFSET, EYE_OFFSET) : 0;
  }

  apply(person: Person, camera: PerspectiveCamera, dt: number, world: CameraWorld): void {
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

/** Over the shoulder, wherever that is for others to see. */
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

  place(person: Person, world: CameraWorld): ThirdPlacement {
    const { context, expire } = cameraContext(person, world);
    try {
      return thirdPlacement(context, this.state as Parameters<typeof thirdPlacement>[1]);
    } finally {
      expire();
    }
  }
}
