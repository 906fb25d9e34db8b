// Vehicle controller definitions, and the contexts of their callbacks. Vectors are in world space and SI units.
import type { BoatSpec, VehicleKind, VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { CharacterInput } from './characterInput.ts';

export type ChassisKind = VehicleKind;

export type QuaternionTuple = readonly [x: number, y: number, z: number, w: number];

/** A key hint shown to the driver. */
export interface VehicleHint {
  /** The keys, as shown. */
  readonly keys: string;
  /** What they do. */
  readonly label: string;
  /** An action of the controller's input profile. The player's keys for it are shown in place of `keys`. */
  readonly action?: string;
}

/** The values that a controller reports, for animation, the HUD and NPC drivers. */
export interface VehicleStatus {
  /** m/s along the hull; negative in reverse. */
  speedF?: number;
  /** The road wheels' angle in radians; positive to the left. */
  steering?: number;
  /** 0 to 1. */
  rotorSpin?: number;
  /** 0 to 1. */
  throttle?: number;
  /** Touches the ground. */
  grounded?: boolean;
  /** m/s. */
  airspeed?: number;
  /** Radians. */
  angleOfAttack?: number;
  /** The wings have lost their lift. */
  stalled?: boolean;
  /** The HUD's warning line. */
  warning?: string;
}

export interface VehicleReport extends VehicleStatus {
  /** Shows or hides the `gear` part. */
  gearVisible?: boolean;
}

export interface VehicleSnapshot extends Readonly<VehicleStatus> {
  readonly kind: ChassisKind;
  readonly typeId: string;
  readonly position: Vector3Tuple;
  /** Radians; 0 faces +Z. */
  readonly heading: number;
  readonly sinking: boolean;
}

export interface BodySnapshot {
  readonly position: Vector3Tuple;
  readonly rotation: QuaternionTuple;
  readonly velocity: Vector3Tuple;
  readonly angularVelocity: Vector3Tuple;
  /** The moments of inertia about the body's own axes. */
  readonly inertia: Vector3Tuple;
  readonly mass: number;
}

/** Radians. */
export interface Facing {
  readonly yaw: number;
  readonly pitch: number;
}

export interface WheelSettings {
  readonly engineForce?: number;
  readonly brake?: number;
  readonly steering?: number;
}

/** The raycast wheels. Changes apply at once, and are undone if the callback fails. */
export interface Suspension {
  readonly count: number;
  /** In the body's frame. */
  connection(index: number): Vector3Tuple;
  /** Whether each wheel touches the ground. */
  contacts(): boolean[];
  wheel(index: number, settings: WheelSettings): void;
  /** Applies the springs, tyre friction and drive to the body. At most once per callback. */
  step(): void;
}

/** A spring towards a target orientation, per unit of inertia, scaled by `authority` (0 to 1). */
export interface AttitudeOptions {
  readonly strength?: number;
  readonly damping?: number;
  readonly authority?: number;
}

/**
 * Valid for one callback. Impulses and reports are queued, and applied only if the callback succeeds. One callback may
 * make 128 commands and 64 queries.
 */
export interface VehicleContext<Spec = VehicleSpec | BoatSpec> {
  /** Seconds; 0 in `activate` and `dispose`. */
  readonly dt: number;
  /** m/s². */
  readonly gravity: number;
  readonly vehicle: VehicleSnapshot;
  readonly definition: Spec;
  readonly body: BodySnapshot;
  /** Empty without a driver. */
  readonly input: Readonly<Partial<CharacterInput>>;
  readonly driver: Facing | undefined;
  /** Persistent state, changed in place. */
  readonly memory: PlainRecord;
  readonly mapCenter: { readonly x: number; readonly z: number };
  readonly suspension: Suspension | undefined;

  /** Acts at the point, or at the centre of mass. */
  impulse(vector: Vector3Tuple, point?: Vector3Tuple): void;
  /** Turns the body at once. */
  torqueImpulse(vector: Vector3Tuple): void;
  /** Acts for this step, at the point or at the centre of mass. */
  force(vector: Vector3Tuple, point?: Vector3Tuple): void;
  /** Acts for this step. */
  torque(vector: Vector3Tuple): void;
  /** Turns toward the orientation. */
  attitude(rotation: QuaternionTuple, options?: AttitudeOptions): void;
  /** Sets the values for animation, the HUD and NPC drivers. */
  report(values: VehicleReport): void;

  /** Whether it touches the ground. */
  grounded(): boolean;
  /** Metres above the terrain. */
  altitude(): number;
  /** The highest walkable surface that can be reached from the height `y`, or the top of an obstacle below that. */
  groundHeight(x: number, z: number, y: number): number;
  /** −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
  /**
   * Looks for anything but the vehicle itself within `range` metres: terrain, buildings, other vehicles or people.
   * Returns `{ distance }`, or undefined if there is nothing.
   */
  ray(
    origin: Vector3Tuple,
    direction: Vector3Tuple,
    range: number,
  ): { readonly distance: number } | undefined;
}

/** Valid for one `look` call. */
export interface VehicleLookContext<Spec = VehicleSpec | BoatSpec> {
  readonly driver: Facing;
  readonly vehicle: Pick<VehicleSnapshot, 'kind' | 'heading' | 'position'> & {
    readonly rotation: QuaternionTuple;
  };
  readonly definition: Spec;
  readonly input: Readonly<Partial<CharacterInput>>;
}

/** The frame's mouse movement, and radians per unit of it. */
export interface VehiclePointer {
  readonly dx: number;
  readonly dy: number;
  readonly sensitivity: number;
}

export interface VehicleController {
  readonly apiVersion: 1;
  readonly label?: string;
  /** The supported chassis kinds; defaults to all. */
  readonly kinds?: readonly ChassisKind[];
  /** The driver's input profile; defaults to "vehicle", or "shooter" for boats. */
  readonly input?: string;
  /** Key hints for the driver. */
  readonly hints?: readonly VehicleHint[];
  /** Shown first while the vehicle is on the ground. */
  readonly groundedHint?: VehicleHint;
  /** The control law, run before every physics step. */
  step(context: VehicleContext): unknown;
  /** Returns an occupant's new view. */
  look?(context: VehicleLookContext, pointer: VehiclePointer): Facing;
  /** Returns the initial memory. */
  create?(): unknown;
  /** Called when the vehicle gets this controller. */
  activate?(context: VehicleContext): unknown;
  /** Called when it gets another one. */
  dispose?(context: VehicleContext): unknown;
}
