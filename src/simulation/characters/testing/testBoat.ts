/*
 * Gives tests a boat that stays where the constructor puts it. Its group carries position and
 * heading, and both conversions between world and boat space go through that group, while afloat
 * and velocity have fixed answers.
 */
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import { ControlRegistry } from '../../controls/controlRegistry.ts';
import type { RideableBoat, RideableBoatSeat } from '../rideables.ts';

/** A stationary boat with a helm, which reports a non-zero velocity. */
export class TestBoat implements RideableBoat {
  readonly world = { packages: { controls: new ControlRegistry() } };
  readonly kind = 'boat';
  readonly group = new Object3D();
  readonly passengers: RideableBoat['passengers'] = new Set();
  readonly type = {
    deck: { minX: -1, maxX: 1, minZ: -2, maxZ: 2 },
    hull: { minX: -1.2, maxX: 1.2, minZ: -3, maxZ: 3 },
    deckY: 0.4,
  };
  readonly helm: RideableBoatSeat = {
    boat: this,
    helm: true,
    pos: new V(0, 0.8, -1),
    eye: 0.7,
    standSpot: new V(0, 0.4, 0),
  };
  /**
   * Has to come after `helm`, because field initializers run in order.
   */
  readonly seats = [this.helm];
  readonly driven: number[] = [];
  heading: number;

  constructor(x: number, z: number, heading = 0) {
    this.heading = heading;
    this.group.position.set(x, 0, z);
    this.group.rotation.y = heading;
    // Setting position and rotation leaves the world matrix as it was until this call.
    this.group.updateMatrixWorld();
  }

  get afloat(): boolean {
    return true;
  }

  toLocal(point: V, out: V): V {
    return this.group.worldToLocal(out.copy(point));
  }
  toWorld(local: V, out: V): V {
    return this.group.localToWorld(out.copy(local));
  }
  velocity(out: V): V {
    return out.set(3, 0, 0);
  }
  velocityAt(_point: V, out: V): V {
    return this.velocity(out);
  }
  right(out: V): V {
    return out.set(-Math.cos(this.heading), 0, Math.sin(this.heading));
  }
  climbSpot(point: V): V | undefined {
    // The distance counts from the group's origin, height included: a point 3 m away gets the
    // spot, one exactly 4 m away none.
    return this.toLocal(point, new V()).length() < 4 ? new V(0.5, 0.4, 0) : undefined;
  }
  drive(throttle: number, steering: number): void {
    // Replaces the pair of the call before, so `driven` is empty or holds just the latest throttle
    // and steering.
    this.driven.splice(0, 2, throttle, steering);
  }
}
