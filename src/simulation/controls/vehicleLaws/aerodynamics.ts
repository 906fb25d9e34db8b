// The forces on a fixed-wing aircraft.
import type { JetSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { bodyFrame } from './bodyFrame.ts';

type Frame = ReturnType<typeof bodyFrame>;

/** m/s below which the airflow has no direction. */
const MIN_AIRSPEED = 0.01;
/** The least fraction of lift that a stalled wing keeps, and its extra drag coefficient. */
const STALL = { lift: 0.08, drag: 0.6 };
/** Fractions of the control speed at which the flight assist starts, and has its full authority. */
const ASSIST = { from: 0.65, full: 0.9 };

const flow = new V();

/** `airflow` is the velocity in the body's frame. */
export const angleOfAttack = (airflow: V): number =>
  Math.atan2(-airflow.y, Math.max(MIN_AIRSPEED, airflow.z));

/** Writes the sum of lift, drag, sideslip drag and thrust, in newtons. */
export function aerodynamicForce(
  { physics: { aero }, maxSpeed }: JetSpec,
  { velocity, forward, left }: Frame,
  airflow: V,
  throttle: number,
  out: V,
): V {
  const speed = velocity.length();
  const angle = angleOfAttack(airflow);
  const excess = Math.abs(angle) - aero.stallAngle;
  let lift = airflow.z > 0 ? clamp(aero.trimLift + aero.liftSlope * angle, -aero.maxLift, aero.maxLift) : 0;
  if (excess > 0) lift *= Math.max(STALL.lift, 1 - excess / (Math.PI / 2 - aero.stallAngle));
  const drag = aero.baseDrag + aero.inducedDrag * lift * lift + (excess > 0 ? STALL.drag : 0);
  const pressure = 0.5 * aero.density * speed * speed * aero.wingArea;
  if (speed > MIN_AIRSPEED) flow.copy(velocity).divideScalar(speed);
  else flow.copy(forward);
  out
    .crossVectors(flow, left)
    .normalize()
    .multiplyScalar(pressure * lift);
  out.addScaledVector(flow, -pressure * drag);
  out.addScaledVector(left, -airflow.x * Math.abs(airflow.x) * aero.density * aero.wingArea * aero.sideDrag);
  const thrustFalloff = maxSpeed > 0 ? Math.max(0, 1 - (speed / maxSpeed) ** 2) : 0;
  return out.addScaledVector(forward, aero.thrust * throttle * thrustFalloff);
}

/** Adds a bounded force that cancels slip and gravity across the wings, so that the aircraft flies where it points. */
export function addFlightAssist(
  { physics: { aero, assist } }: JetSpec,
  { velocity, left, up }: Frame,
  airflow: V,
  mass: number,
  gravity: number,
  force: V,
): void {
  const speed = velocity.length();
  if (speed <= ASSIST.from * aero.controlSpeed) return;
  const limit = gravity * assist.maxCorrectionG;
  const correction = (axis: V, slip: number): number =>
    clamp(-slip * assist.flightResponse + gravity * axis.y - force.dot(axis) / mass, -limit, limit);
  const sideways = correction(left, airflow.x);
  const vertical = correction(up, airflow.y);
  const authority = Math.min(1, (speed / (ASSIST.full * aero.controlSpeed)) ** 2);
  force.addScaledVector(left, sideways * mass * authority).addScaledVector(up, vertical * mass * authority);
}
