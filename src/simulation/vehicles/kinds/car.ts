import type { CarSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { approach, approachAngle, clamp } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { type Object3D, Quaternion } from '#scene/three.ts';
import { turnFromRest } from '../base/hullModel.ts';
import { type CameraState, smoothCamera } from '../base/seatCamera.ts';
import { alongHull } from '../base/seatWeapons.ts';
import { turretAngles } from '../base/turretAim.ts';
import { Vehicle } from '../base/vehicle.ts';
import type { SeatWeapon, VehicleSeat } from '../base/vehicleState.ts';
import { driveCar } from '../fallback/driveCar.ts';

const X_AXIS: Vector3Tuple = [1, 0, 0];
const Y_AXIS: Vector3Tuple = [0, 1, 0];
const UP = new V(...Y_AXIS);
/** The elevation limits in radians, and the rate in rad/s. */
const BARREL = { min: -0.2, max: 0.6, rate: 1 };
/** rad/s. */
const DEFAULT_TURRET_RATE = 1.5;

const steer = new Quaternion();

const isManned = ({ index, weapons, occupant }: VehicleSeat): boolean =>
  index > 0 && weapons.length > 0 && occupant !== undefined;

/** A wheeled vehicle, optionally with a turret that a passenger aims. */
export class Car extends Vehicle<CarSpec> {
  override readonly alignsDriverView = true;
  override speedF = 0;
  /** Radians, relative to the hull. */
  turretYaw = 0;
  barrelPitch = 0;
  /** Metres rolled. */
  wheelTravel = 0;
  readonly partRestRotations = new WeakMap<Object3D, Quaternion>();
  /** By seat index. */
  readonly cameraStates = new Map<number, CameraState>();

  /** Rotates a part from its rest orientation, about the definition's axis for it. */
  rotatePart(id: string, angle: number, fallbackAxis: Vector3Tuple): void {
    const part = this.parts[id];
    if (!part) return;
    let rest = this.partRestRotations.get(part);
    if (!rest) {
      rest = part.quaternion.clone();
      this.partRestRotations.set(part, rest);
    }
    turnFromRest(part, rest, this.def.rig?.parts[id]?.axis ?? fallbackAxis, angle);
  }

  override aimParts(dt: number): void {
    const seat = this.parts.turret && this.seats.find(isManned);
    if (seat?.occupant) {
      const { yaw, pitch } = turretAngles(this, seat.occupant, seat.weapons[0], dt);
      const rate = this.def.turretRate ?? DEFAULT_TURRET_RATE;
      this.turretYaw = approachAngle(this.turretYaw, yaw, rate * dt);
      this.barrelPitch = approach(this.barrelPitch, clamp(pitch, BARREL.min, BARREL.max), BARREL.rate * dt);
    }
    this.poseParts(dt);
  }

  override poseParts(dt: number): void {
    this.wheelTravel += this.speedF * dt;
    if (!this.world.presentation.headless) this.#turnWheels();
    this.rotatePart('turret', this.turretYaw, Y_AXIS);
    this.rotatePart('barrel', -this.barrelPitch, X_AXIS);
  }

  /** Along the forward axis of the part that carries the muzzle. */
  override fireDirection(seat: VehicleSeat, weapon: SeatWeapon, origin: V, out: V): V {
    const { from } = weapon.def;
    const carrier = this.def.rig?.anchors[from]?.part ?? (from === 'barrel' ? from : undefined);
    if (carrier === 'root') return alongHull(this, seat, out);
    const node = carrier && this.parts[carrier];
    return node ? node.getWorldDirection(out) : super.fireDirection(seat, weapon, origin, out);
  }

  override simulate(dt: number): void {
    driveCar(this, dt);
    this.aimParts(dt);
  }

  override camera(index: number, yaw: number, pitch: number, position: V, rotation: Quaternion): V {
    super.camera(index, yaw, pitch, position, rotation);
    return smoothCamera(this, this.cameraStates, index, position, rotation);
  }

  #turnWheels(): void {
    steer.setFromAxisAngle(UP, this.steering ?? Number(this.controllerState.wheelSteering ?? 0));
    for (const { visualPart, radius, steering } of this.def.physics.wheels) {
      this.rotatePart(visualPart, this.wheelTravel / radius, X_AXIS);
      if (steering) this.parts[visualPart]?.quaternion.premultiply(steer);
    }
  }
}
