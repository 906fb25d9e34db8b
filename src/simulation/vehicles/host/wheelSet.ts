import { PHYSICS } from '#content/stock/physics.ts';
import type { Suspension as SuspensionRow } from '#content/stock/vehicleTypes.ts';
import { clamp } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import { applyImpulse } from '../../physics/applyImpulse.ts';
import { GROUPS } from '../../physics/collisionGroups.ts';
import type { RaycastVehicle, RigidBody } from '../../physics/engine.ts';
import type { PhysicsState } from '../../physics/physicsState.ts';
import { STEP } from '../../physics/physicsStep.ts';
import { updateWheels } from '../../physics/updateWheels.ts';

type Tuning = Omit<SuspensionRow, 'halfTrack' | 'stations' | 'connectionY' | 'radius'>;

export interface WheelSpec extends Tuning {
  /** The suspension's connection point, in the body's frame. */
  readonly position: Vector3Tuple;
  readonly radius: number;
  /** The rig part that shows the wheel. */
  readonly visualPart?: string;
}

/** A wheel's current settings. */
export interface WheelDrive {
  engineForce: number;
  brake: number;
  steering: number;
}

const DAMPING = { compression: 5, relaxation: 6 };
const GRIP = 3;
/** The grip of tyres that slide when something pushes the vehicle. On slopes, it still stops within a few metres. */
const SLIDING_GRIP = 0.7;
const SPRING = { restLength: 0.35, stiffness: 35 };
const DOWN = new V(0, -1, 0);
const AXLE = new V(-1, 0, 0);
const NONE = new V();

const torque = new V();

/**
 * The least pitch and roll inertia in kg·m² at which the dampers are stable. The engine integrates them explicitly, so a
 * small body on wheels that are far apart, such as a light aircraft, would overshoot at every step and shake itself along
 * the ground.
 */
export function minInertia(specs: readonly WheelSpec[], mass: number): { pitch: number; roll: number } {
  const damping = ({
    compression = DAMPING.compression,
    relaxation = DAMPING.relaxation,
  }: WheelSpec): number => Math.max(compression, relaxation);
  const along = (axis: 0 | 2): number =>
    specs.reduce((sum, spec) => sum + damping(spec) * mass * spec.position[axis] ** 2 * STEP, 0);
  return { pitch: along(2), roll: along(0) };
}

/** Metres by which the loaded springs hold the chassis above the height at which its model stands on the ground. */
export function rideHeight(specs: readonly WheelSpec[]): number {
  const stiffness = specs.reduce((sum, spec) => sum + (spec.stiffness ?? SPRING.stiffness), 0);
  // The engine's spring rates are per kilogram of the chassis.
  const sag = PHYSICS.bodyGravity / stiffness;
  const lift = ({ restLength = SPRING.restLength, radius, position }: WheelSpec): number =>
    Math.max(0, restLength - sag + Math.min(0, radius - position[1]));
  return specs.reduce((sum, spec) => sum + lift(spec) / specs.length, 0);
}

interface Chassis {
  /** Kilograms. */
  readonly mass: number;
  /** Metres by which the connection points lie above their authored positions. */
  readonly lift: number;
  /** Metres by which the centre of mass lies below that of the hull. */
  readonly centreDrop: number;
  /** Metres from the middle to the hull's sides. */
  readonly halfWidth: number;
}

/**
 * Metres by which a wheel may stand out and still be felt for from inside the hull, and how far inside. From outside, its
 * ray would enter whatever the hull scrapes along, and a window sill in there would throw the vehicle on its side.
 */
const SIDE = { protrusion: 0.15, inset: 0.05 };

/** The position across the vehicle from which a wheel that is mounted at `x` feels for the ground. */
function rayAcross(x: number, halfWidth: number): number {
  const isBesideHull = Math.abs(x) < halfWidth + SIDE.protrusion;
  return isBesideHull ? clamp(x, SIDE.inset - halfWidth, halfWidth - SIDE.inset) : x;
}

/** The engine's raycast wheels on one body. The settings are mirrored here, so that only changes cross into the engine. */
export class WheelSet {
  readonly specs: readonly WheelSpec[];
  readonly drives: readonly WheelDrive[];
  readonly raw: RaycastVehicle;
  readonly lift: Chassis['lift'];
  readonly #centreDrop: number;
  readonly #body: RigidBody;
  readonly #physics: Pick<PhysicsState, 'R' | 'rw'>;
  readonly #rayFilter: number;
  #slides = false;

  constructor(
    physics: Pick<PhysicsState, 'R' | 'rw'>,
    body: RigidBody,
    specs: readonly WheelSpec[],
    { mass, lift, centreDrop, halfWidth }: Chassis,
  ) {
    const { R, rw } = physics;
    const raw = rw.createVehicleController(body);
    raw.indexUpAxis = 1;
    raw.setIndexForwardAxis = 2;
    specs.forEach((spec, index) => {
      const [x, y, z] = spec.position;
      const connection = new V(rayAcross(x, halfWidth), y + lift, z);
      raw.addWheel(connection, DOWN, AXLE, spec.restLength ?? SPRING.restLength, spec.radius);
      raw.setWheelSuspensionStiffness(index, spec.stiffness ?? SPRING.stiffness);
      raw.setWheelSuspensionCompression(index, spec.compression ?? DAMPING.compression);
      raw.setWheelSuspensionRelaxation(index, spec.relaxation ?? DAMPING.relaxation);
      // A negative travel would crash the engine, for all bodies.
      raw.setWheelMaxSuspensionTravel(index, Math.max(0, spec.travel ?? 0.25));
      raw.setWheelFrictionSlip(index, spec.grip ?? GRIP);
      raw.setWheelSideFrictionStiffness(index, spec.sideGrip ?? 1);
      // Each wheel alone can carry the vehicle.
      raw.setWheelMaxSuspensionForce(index, mass * PHYSICS.bodyGravity);
    });
    this.raw = raw;
    this.#body = body;
    this.#physics = physics;
    this.lift = lift;
    this.#centreDrop = centreDrop;
    this.specs = specs;
    this.drives = specs.map(() => ({ engineForce: 0, brake: 0, steering: 0 }));
    this.#rayFilter = R.QueryFilterFlags.EXCLUDE_DYNAMIC;
  }

  set(index: number, settings: Partial<WheelDrive>): void {
    const drive = this.drives[index];
    if (!drive) return;
    const { engineForce = drive.engineForce, brake = drive.brake, steering = drive.steering } = settings;
    if (engineForce !== drive.engineForce) this.raw.setWheelEngineForce(index, engineForce);
    if (brake !== drive.brake) this.raw.setWheelBrake(index, brake);
    if (steering !== drive.steering) this.raw.setWheelSteering(index, steering);
    drive.engineForce = engineForce;
    drive.brake = brake;
    drive.steering = steering;
  }

  /** Tyres that held on while something pushes the hull would turn the vehicle over. */
  set slides(slides: boolean) {
    if (slides === this.#slides) return;
    this.#slides = slides;
    this.specs.forEach(({ grip = GRIP }, index) => {
      this.raw.setWheelFrictionSlip(index, slides ? Math.min(grip, SLIDING_GRIP) : grip);
    });
  }

  /** `rotation` is the body's. */
  step(dt: number, rotation: Quaternion): void {
    // A sleeping body would collect the springs' impulses without gravity, and jump when it wakes.
    this.#body.wakeUp();
    // The groups keep the wheels from climbing onto characters' capsules.
    updateWheels(this.#physics.rw, this.raw, dt, this.#rayFilter, GROUPS.vehicle);
    if (this.#centreDrop > 0) this.#pitch(rotation);
  }

  /**
   * Drive and brakes pitch the chassis by their lever below the hull's centre, not below the lower centre of mass: how
   * much load they take off the steered wheels decides how sharply a car turns.
   */
  #pitch(rotation: Quaternion): void {
    let impulse = 0;
    for (let index = 0; index < this.specs.length; index++) {
      impulse += this.raw.wheelForwardImpulse(index) ?? 0;
    }
    torque.set(-impulse * this.#centreDrop, 0, 0).applyQuaternion(rotation);
    applyImpulse(this.#physics, this.#body, NONE, torque);
  }
}
