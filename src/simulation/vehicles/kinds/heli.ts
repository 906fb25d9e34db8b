import type { HeliSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { aimAngle } from '../base/crew.ts';
import { Vehicle } from '../base/vehicle.ts';
import type { SeatWeapon, VehicleSeat } from '../base/vehicleState.ts';
import { floorUnder, flyHeli } from '../fallback/flyHeli.ts';

/** rad/s at full spin. */
const ROTOR_RATE = 28;
const TAIL_ROTOR_RATE = 40;
/** Radians: how far the chin gun turns, and how far off the nose it still fires. */
const CHIN = { maxYaw: 1.9, minPitch: -1.1, maxPitch: 0.3, firingArc: 1.95 };
/** Radians: rockets follow the aim within the cone, and outside it leave along the hull at a limited pitch. */
const ROCKETS = { cone: 0.4, minPitch: -0.6, maxPitch: 0.2 };

const hullForward = new V();

/** A helicopter. The pilot fires the rockets; the second seat aims the chin gun. */
export class Heli extends Vehicle<HeliSpec> {
  override readonly alignsDriverView = true;
  /** Radians, relative to the hull. */
  chinYaw = 0;
  chinPitch = 0;
  override rotorSpin = 0;

  override simulate(dt: number): void {
    flyHeli(this, dt);
    this.aimParts(dt);
  }

  /** The height of the ground or roof under the skids. */
  floorY(): number {
    return floorUnder(this);
  }

  override aimParts(dt: number): void {
    const gunner = this.seats[1]?.occupant;
    if (gunner) {
      this.chinYaw = clamp(aimAngle(this, gunner), -CHIN.maxYaw, CHIN.maxYaw);
      // The hull's pitch is positive nose down, the view's positive up.
      this.chinPitch = clamp(gunner.pitch + this.pitch, CHIN.minPitch, CHIN.maxPitch);
    }
    this.poseParts(dt);
  }

  override poseParts(dt: number): void {
    const { rotor, tailRotor, chin } = this.parts;
    if (rotor) rotor.rotation.y += ROTOR_RATE * this.rotorSpin * dt;
    if (tailRotor) tailRotor.rotation.x += TAIL_ROTOR_RATE * this.rotorSpin * dt;
    chin?.rotation.set(-this.chinPitch, this.chinYaw, 0, 'YXZ');
  }

  override fireDirection(seat: VehicleSeat, weapon: SeatWeapon, origin: V, out: V): V {
    super.fireDirection(seat, weapon, origin, out);
    if (weapon.id !== 'heliRockets') return out;
    (this.parts.rotor?.parent ?? this.group).getWorldDirection(hullForward);
    if (out.angleTo(hullForward) <= ROCKETS.cone) return out;
    const pitch = clamp(seat.occupant?.pitch ?? 0, ROCKETS.minPitch, ROCKETS.maxPitch);
    return out.copy(hullForward).setY(Math.sin(pitch)).normalize();
  }

  override canFire({ occupant }: VehicleSeat, weapon: SeatWeapon): boolean {
    return weapon.id !== 'chinGun' || (!!occupant && Math.abs(aimAngle(this, occupant)) <= CHIN.firingArc);
  }
}
