// Where a kinematic aircraft wants to fly: along the pilot's view, corrected for the airspace, ground and obstacles.
// Climbs are given as the vertical component of the direction.
import type { JetSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp, headingFromDir, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import type { VehicleState } from '../base/vehicleState.ts';

export interface JetState extends VehicleState<JetSpec> {
  /** The orientation. */
  readonly quat: Quaternion;
  speedF: number;
  throttle: number;
  /** Radians of roll into a turn. */
  bank: number;
  grounded: boolean;
  warning: string;
  /** Whether it keeps climbing after take-off. */
  climbOut: boolean;
  /** Seconds until the next obstacle scan, and whether the last one found any. */
  scanT: number;
  pullUp: boolean;
}

/** Metres above the origin from which obstacle rays are cast. */
export const NOSE_HEIGHT = 1.3;
/** Turns wider than `angle` radians are flown level, instead of as a loop. */
const LEVEL_TURN = { angle: 1.2, maxClimb: 0.25 };
/** The descent above the ceiling, and the steeper one from `margin` metres above it. */
const CEILING = { climb: -0.2, margin: 60, steepClimb: -0.5 };
/** The minimum climb below a height in metres: after take-off, and at any time. */
const CLIMB_OUT = { height: 70, climb: 0.3 };
const LOW_FLIGHT = { height: 30, climb: 0.15 };
/** Seconds between scans and of flight scanned; the ray's steepest descent; the climb over an obstacle. */
const SCAN = { interval: 0.15, seconds: 2.2, minClimb: -0.2, pullUp: 0.7 };

const origin = new V();
const ahead = new V();

/** Writes the wanted unit direction, and sets the jet's warning. `height` is in metres above the terrain. */
export function guideJet(jet: JetState, forward: V, height: number, dt: number, wanted: V): V {
  const pilot = jet.seats[0]?.occupant;
  if (pilot) pilot.lookDir(wanted);
  else wanted.copy(forward).setY(Math.min(0, forward.y));
  jet.warning = '';
  if (!jet.grounded) {
    returnToAirspace(jet, wanted);
    if (wanted.normalize().angleTo(forward) > LEVEL_TURN.angle) levelTurn(forward, wanted);
  }
  const excess = jet.pos.y - jet.def.ceiling;
  if (excess > 0) wanted.y = Math.min(wanted.y, excess > CEILING.margin ? CEILING.steepClimb : CEILING.climb);
  if (!jet.grounded) {
    if (height > CLIMB_OUT.height) jet.climbOut = false;
    if (jet.climbOut) wanted.y = Math.max(wanted.y, CLIMB_OUT.climb);
    if (height < LOW_FLIGHT.height) wanted.y = Math.max(wanted.y, LOW_FLIGHT.climb);
    avoidObstacles(jet, forward, dt, wanted);
  }
  return wanted.normalize();
}

function returnToAirspace(jet: JetState, wanted: V): void {
  const { center } = jet.world.map;
  const dx = center.x - jet.pos.x;
  const dz = center.z - jet.pos.z;
  if (Math.hypot(dx, dz) <= jet.def.airspace) return;
  wanted.set(dx, 0, dz);
  jet.warning = 'Leaving the battle: turning back';
}

function levelTurn(forward: V, wanted: V): void {
  const { angle, maxClimb } = LEVEL_TURN;
  const current = headingFromDir(forward.x, forward.z);
  const heading = current + clamp(wrapAngle(headingFromDir(wanted.x, wanted.z) - current), -angle, angle);
  wanted.set(Math.sin(heading), clamp(wanted.y, -maxClimb, maxClimb), Math.cos(heading));
}

function avoidObstacles(jet: JetState, forward: V, dt: number, wanted: V): void {
  jet.scanT -= dt;
  if (jet.scanT <= 0) {
    jet.scanT = SCAN.interval;
    origin.copy(jet.pos).setY(jet.pos.y + NOSE_HEIGHT);
    ahead.copy(forward).setY(Math.max(forward.y, SCAN.minClimb)).normalize();
    jet.pullUp = jet.world.rayStatic(origin, ahead, jet.speedF * SCAN.seconds) !== undefined;
  }
  if (!jet.pullUp) return;
  wanted.y = Math.max(wanted.y, SCAN.pullUp);
  jet.warning = 'Pull up';
}
