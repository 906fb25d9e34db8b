import type { BoatSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { BodySnapshot, VehicleContext } from '../vehicleController.ts';
import { bodyFrame, scaled, targetSpeed } from './bodyFrame.ts';

/** Metres above its floating height from which a buoyancy point is dry. */
const DRY_HEIGHT = 0.6;
/** The grip at rest; the speed in m/s that adds full grip; the speed astern from which steering reverses. */
const RUDDER = { atRest: 0.25, speed: 3, astern: -0.1 };

const lever = new V();
const pointVelocity = new V();
const push = new V();
const lift = new V();
const torque = new V();

/** The fraction of the turn rate that is available at a speed in m/s; negative astern. */
export const rudderGrip = (speed: number): number =>
  Math.min(1, Math.abs(speed) / RUDDER.speed + RUDDER.atRest) * (speed < RUDDER.astern ? -1 : 1);

/** Buoyancy at sample points, propulsion, sideways drag and a rudder. */
export function boatLaw(context: VehicleContext<BoatSpec>): void {
  if (context.vehicle.sinking) return;
  const { dt, definition, input, body } = context;
  const { buoyancy, propulsion, rudder } = definition.physics;
  const frame = bodyFrame(body);
  const wetFraction = applyBuoyancy(context, body, frame);
  if (wetFraction === 0) return;

  const { velocity, forward, left } = frame;
  const { moveY: throttle = 0, moveX: turn = 0 } = input;
  const speed = velocity.dot(forward.setY(0).normalize());
  const slip = velocity.dot(left.setY(0).normalize());
  const target = targetSpeed(throttle, definition);
  // The second term balances the water drag at the target speed.
  const drive = clamp((target - speed) * definition.accel, -propulsion, propulsion) + target * buoyancy.drag;
  push.copy(forward).multiplyScalar(drive * strokeFactor(context, throttle) * wetFraction);
  context.impulse(scaled(push.addScaledVector(left, -slip * buoyancy.lateralDrag), body.mass * dt));
  const yawError = -turn * definition.turnRate * rudderGrip(speed) - body.angularVelocity[1];
  context.torqueImpulse([0, yawError * body.inertia[1] * rudder * dt, 0]);
}

/** Pushes with the sum of all points' forces. Returns the fraction of the points that are in the water. */
function applyBuoyancy(
  context: VehicleContext<BoatSpec>,
  { position, angularVelocity, mass }: BodySnapshot,
  { rotation, velocity }: ReturnType<typeof bodyFrame>,
): number {
  const { dt, gravity, definition } = context;
  const { points, stiffness, damping, maxLift, drag } = definition.physics.buoyancy;
  let wet = 0;
  lift.set(0, 0, 0);
  torque.set(0, 0, 0);
  for (const [localX, localZ] of points) {
    lever.set(localX, 0, localZ).applyQuaternion(rotation);
    const surface = context.waveHeight(position[0] + lever.x, position[2] + lever.z);
    const depth = surface + definition.floatOffset - position[1] - lever.y;
    if (depth < -DRY_HEIGHT) continue;
    wet++;
    const { x, y, z } = pointVelocity.fromArray(angularVelocity).cross(lever).add(velocity);
    const share = clamp(1 + depth * stiffness - y * damping, 0, maxLift);
    lift.add(push.set(-x * drag, gravity * share, -z * drag));
    torque.add(lever.cross(push));
  }
  if (wet === 0) return 0;
  context.impulse(scaled(lift, (mass * dt) / points.length), position);
  context.torqueImpulse(scaled(torque, (mass * dt) / points.length));
  return wet / points.length;
}

/** Oars only push in the first part of each stroke, but harder, for the same average. */
function strokeFactor({ dt, definition, memory }: VehicleContext<BoatSpec>, throttle: number): number {
  const { propulsionMode, rowPeriod = 1.4, rowPowerFraction = 0.35 } = definition.physics;
  if (propulsionMode !== 'row') return 1;
  const stroke = throttle === 0 ? 0 : (Number(memory.stroke ?? 0) + dt / rowPeriod) % 1;
  memory.stroke = stroke;
  return throttle !== 0 && stroke < rowPowerFraction ? 1 / rowPowerFraction : 0;
}
