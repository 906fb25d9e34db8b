import type { Vector3Like } from '#core/vector.ts';
import { canDrive, seatRole } from '../actions/actionState.ts';
import { driveTo } from './driving.ts';
import { flyHeliTo } from './heliPilot.ts';
import { flyJetTo } from './jetPilot.ts';
import { SeatBrain } from './seatBrain.ts';
import { ROLES } from './seatPolicies.ts';

/** Drives, flies and shoots for one NPC in one vehicle, through the controls that a player has in that seat. */
export class VehicleBrain extends SeatBrain {
  update(dt: number): void {
    const { ai, c } = this;
    const { input } = c;
    input.moveX = input.moveY = 0;
    input.up = input.down = input.fire = input.fire2 = false;
    this.stateT += dt;
    this.dt = dt;
    if (!ai.target || !ai.targetAllowed(this.target)) this.target = undefined;
    if (ai.vehicleGoal && canDrive(c)) this.navigate(ai.vehicleGoal, dt);
    else ROLES.get(this.#policyName(seatRole(c)))?.(this);
  }

  /** Steers toward a point. Returns false when a ground vehicle has nothing to steer at. */
  navigate(point: Vector3Like, dt: number): boolean {
    const { kind } = this.v;
    this.dt = dt;
    if (kind === 'tank' || kind === 'car') return this.driveTo(point.x, point.z);
    if (kind === 'heli') flyHeliTo(this, point);
    else flyJetTo(this, point);
    return true;
  }

  driveTo(x: number, z: number): boolean {
    return driveTo(this, x, z);
  }

  dispose(): void {
    this.navi?.stop();
    this.target = undefined;
    this.ai.vehicleGoal = undefined;
  }

  #policyName(role: string): string {
    const { kind } = this.v;
    // A car's driver has no cannon, whatever the seat is called.
    if (kind === 'car' && role === 'tankDriver') return 'driver';
    if (role === 'pilot') return kind === 'heli' ? 'heliPilot' : 'jetPilot';
    return role;
  }
}
