import type { BoatSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { BodySnapshot, VehicleContext } from '../vehicleController.ts';
import { bodyFrame, scaled, targetSpeed } from './bodyFrame.ts';

/** Metres above its floating height from which a buoyancy point is dry. */
const DRY_HEIGHT = 0.6;
/** The grip at rest; the speed in m/s that adds full grip; the speed astern from which steering reverses. */
const RUDDER = { atRest: 0.25, speed: 3, astern: -0.1 };

/**
 * How a crew pushes its grounded boat off: at a walking pace in m/s, with up to this acceleration in m/s², back into water
 * of some depth in metres, which must lie within one of these distances astern.
 */
const PUSH_OFF = { speed: 1.4, response: 10, acceleration: 9, depth: 0.4, reaches: [6, 12, 18, 24] };
/** Boats with more buoyancy points would exceed the budget of 64 queries with those for pushing off. */
const MAX_PUSHED_POINTS = 64 - 2 * PUSH_OFF.reaches.length - 1;
/** The fraction of its weight that the water carries from which a boat counts as afloat. */
const AFLOAT = 0.9;

/**
 * Buoyancy would hold an overturned boat upside down. Below this vertical component of its up axis, a torque turns it back
 * instead, in N·m per kilogram.
 */
const RIGHTING = { below: 0.5, torque: 6 };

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
  const { wetFraction, carried } = applyBuoyancy(context, body, frame);
  const { velocity, forward, left } = frame;
  const { moveY: throttle = 0, moveX: turn = 0 } = input;
  if (throttle < 0 && carried < AFLOAT && buoyancy.points.length <= MAX_PUSHED_POINTS) {
    pushOff(context, body, frame, 1 - carried);
  }
  if (wetFraction === 0) return;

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

/**
 * Pushes with the sum of all points' forces. Returns the fractions of the points that are in the water, and of the weight
 * that it carries.
 */
function applyBuoyancy(
  context: VehicleContext<BoatSpec>,
  { position, angularVelocity, mass }: BodySnapshot,
  { rotation, velocity, up, forward }: ReturnType<typeof bodyFrame>,
): { wetFraction: number; carried: number } {
  const { dt, gravity, definition } = context;
  const { points, stiffness, damping, maxLift, drag } = definition.physics.buoyancy;
  let wet = 0;
  let carried = 0;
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
    carried += share / points.length;
    lift.add(push.set(-x * drag, gravity * share, -z * drag));
    torque.add(lever.cross(push));
  }
  if (wet === 0) return { wetFraction: 0, carried };
  const isOverturned = up.y < RIGHTING.below;
  if (isOverturned) {
    // Exactly upside down, it rolls to one side.
    torque
      .set(-up.z, 0, up.x)
      .addScaledVector(forward, 0.1)
      .setLength(RIGHTING.torque * points.length);
  }
  context.impulse(scaled(lift, (mass * dt) / points.length), isOverturned ? undefined : position);
  context.torqueImpulse(scaled(torque, (mass * dt) / points.length));
  return { wetFraction: wet / points.length, carried };
}

/** Pushes a boat that lies on the ground astern, if there is water close behind it. `load` is its weight on the ground. */
function pushOff(
  context: VehicleContext<BoatSpec>,
  { position: [x, y, z], mass }: BodySnapshot,
  { velocity, forward }: ReturnType<typeof bodyFrame>,
  load: number,
): void {
  const { speed, response, acceleration, depth, reaches } = PUSH_OFF;
  const excess = velocity.dot(forward) + speed;
  const isWater = (reach: number): boolean => {
    const [atX, atZ] = [x - forward.x * reach, z - forward.z * reach];
    return context.waveHeight(atX, atZ) - context.groundHeight(atX, atZ, y) > depth;
  };
  if (excess <= 0 || !context.grounded() || !reaches.some(isWater)) return;
  context.impulse(scaled(forward, -Math.min(excess * response, acceleration) * load * mass * context.dt));
}

/** Oars only push in the first part of each stroke, but harder, for the same average. */
function strokeFactor({ dt, definition, memory }: VehicleContext<BoatSpec>, throttle: number): number {
  const { propulsionMode, rowPeriod = 1.4, rowPowerFraction = 0.35 } = definition.physics;
  if (propulsionMode !== 'row') return 1;
  const stroke = throttle === 0 ? 0 : (Number(memory.stroke ?? 0) + dt / rowPeriod) % 1;
  memory.stroke = stroke;
  return throttle !== 0 && stroke < rowPowerFraction ? 1 / rowPowerFraction : 0;
}
