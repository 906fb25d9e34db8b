import type { Quaternion } from '#scene/three.ts';
import { turnFromRest } from '../base/hullModel.ts';
import { Jet } from './jet.ts';

/** rad/s: at idle, and added at full throttle. */
const IDLE_RATE = 5;
const THROTTLE_RATE = 70;
const Z_AXIS = [0, 0, 1];

/** A fixed-wing aircraft with a propeller. */
export class Plane extends Jet {
  /** Radians, 0 to 2π. */
  propellerAngle = 0;
  propellerRest: Quaternion | undefined;

  override poseParts(dt: number): void {
    const { propeller } = this.parts;
    if (!propeller) return;
    const rate = IDLE_RATE + this.throttle * THROTTLE_RATE;
    this.propellerAngle = (this.propellerAngle + rate * dt) % (2 * Math.PI);
    this.propellerRest ??= propeller.quaternion.clone();
    const axis = this.def.rig?.parts.propeller?.axis ?? Z_AXIS;
    turnFromRest(propeller, this.propellerRest, axis, this.propellerAngle);
  }

  override simulate(dt: number): void {
    super.simulate(dt);
    this.aimParts(dt);
  }
}
