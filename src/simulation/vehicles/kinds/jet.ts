import type { JetSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import type { Actor } from '../../world.ts';
import { lookAhead } from '../base/crew.ts';
import { chaseCamera } from '../base/seatCamera.ts';
import { alongHull } from '../base/seatWeapons.ts';
import { Vehicle } from '../base/vehicle.ts';
import type { SeatWeapon, VehicleSeat } from '../base/vehicleState.ts';
import { flyJet } from '../fallback/flyJet.ts';
import type { JetState } from '../fallback/jetGuidance.ts';

/** m/s. */
const MAX_EXIT_SPEED = 3;

/** A fixed-wing aircraft, steered by the pilot's view. */
export class Jet extends Vehicle<JetSpec> implements JetState {
  override readonly alignsDriverView = true;
  readonly quat = this.group.quaternion.clone();
  override speedF = 0;
  override throttle = 0;
  bank = 0;
  override grounded = true;
  override warning = '';
  climbOut = false;
  scanT = 0;
  pullUp = false;

  override forward(out: V): V {
    return out.set(0, 0, 1).applyQuaternion(this.quat);
  }

  /** Airspeed in m/s. */
  override speed(): number {
    return this.physicsBody ? this.vel.length() : this.speedF;
  }

  override canExit(): boolean {
    return (this.grounded || this.isResting) && this.speed() < MAX_EXIT_SPEED;
  }

  /** A passenger's view may point anywhere, since the camera doesn't show it, but the pilot's steers. */
  override switchSeat(character: Actor): boolean {
    const hasSwitched = super.switchSeat(character);
    if (hasSwitched && this.driver === character) lookAhead(this, this.driver);
    return hasSwitched;
  }

  override syncGroup(): void {
    super.syncGroup();
    // A wreck rolls on from the attitude in which it was hit.
    if (!this.alive) return;
    const { quaternion, rotation } = this.group;
    quaternion.copy(this.quat);
    this.pitch = rotation.x;
    this.roll = rotation.z;
    this.group.updateMatrixWorld();
  }

  override simulate(dt: number): void {
    flyJet(this, dt);
  }

  override fireDirection(seat: VehicleSeat, weapon: SeatWeapon, origin: V, out: V): V {
    return weapon.id === 'jetGun'
      ? alongHull(this, seat, out)
      : super.fireDirection(seat, weapon, origin, out);
  }

  override canFire(_seat: VehicleSeat, weapon: SeatWeapon): boolean {
    return weapon.id !== 'bombs' || !this.grounded;
  }

  override camera(index: number, _yaw: number, _pitch: number, position: V, rotation: Quaternion): V {
    return chaseCamera(this, index, position, rotation);
  }
}
