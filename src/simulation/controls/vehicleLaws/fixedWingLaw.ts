import type { JetSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp, headingFromDir, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { VehicleContext } from '../vehicleController.ts';
import { addFlightAssist, aerodynamicForce, angleOfAttack } from './aerodynamics.ts';
import { bodyFrame, orientation, scaled } from './bodyFrame.ts';
import { standStill } from './standStill.ts';

/** Per second: at full input, and the loss without a pilot. Below `idle`, the wheels brake. */
const THROTTLE = { rate: 0.7, loss: 0.2, idle: 0.02 };
const WHEEL_BRAKE = 40;
/** An aircraft without a pilot that is slower than this, in m/s, is held by brakes of this strength, in m/s². */
const PARKING = { speed: 5, deceleration: 12 };
/**
 * Fractions of the take-off speed: leaving the ground starts a climb-out, and the nose lifts. Both need this throttle,
 * below which no aircraft reaches the take-off speed on the ground.
 */
const TAKE_OFF = { climbOut: 0.8, rotation: 0.9, throttle: 0.15 };
/** The fraction of the minimum speed below which it stalls. */
const STALL_SPEED_FACTOR = 0.65;
/** Radians, nose up. */
const PITCH = { unmanned: -0.15, climbOut: 0.2, ceiling: -0.2, minRotation: 0.14, maxRotation: 0.3 };
/** Bank per radian of heading error, and the share of the assist's force that turns may use. */
const TURN = { bank: 0.7, forceShare: 0.85 };
const GROUND_AUTHORITY = 0.5;
/** Metres above the terrain. */
const GEAR_HEIGHT = 15;

const airflow = new V();
const force = new V();
const inverse = new Quaternion();

/** Lift, drag and thrust, with assists that fly the aircraft along the pilot's view. */
export function fixedWingLaw(context: VehicleContext<JetSpec>): void {
  const { dt, gravity, definition, input, driver, vehicle, body, memory, suspension } = context;
  const { aero, assist } = definition.physics;
  const change = (input.moveY ?? 0) * THROTTLE.rate - (driver ? 0 : THROTTLE.loss);
  const throttle = clamp((vehicle.throttle ?? 0) + change * dt, 0, 1);
  const frame = bodyFrame(body);
  const speed = frame.velocity.length();
  airflow.copy(frame.velocity).applyQuaternion(inverse.copy(frame.rotation).conjugate());
  const grounded = context.grounded();
  const altitude = context.altitude();

  if (memory.wasGrounded && !grounded && speed > TAKE_OFF.climbOut * definition.takeoffSpeed)
    memory.climbOut = true;
  memory.wasGrounded = grounded;
  if (grounded) memory.landed = true;
  if (altitude > assist.climbOutHeight) memory.climbOut = memory.landed = false;
  if (throttle < TAKE_OFF.throttle) memory.climbOut = false;
  else memory.landed = false;
  if (suspension) {
    let brake = !driver || throttle < THROTTLE.idle ? WHEEL_BRAKE : 0;
    if (!driver && speed < PARKING.speed)
      brake = Math.max(brake, (body.mass * PARKING.deceleration * dt) / suspension.count);
    for (let index = 0; index < suspension.count; index++) suspension.wheel(index, { brake });
    suspension.step();
  }

  aerodynamicForce(definition, frame, airflow, throttle, force);
  if (driver && !grounded) addFlightAssist(definition, frame, airflow, body.mass, gravity, force);
  context.impulse(scaled(force, dt));
  if (throttle < THROTTLE.idle) standStill(context);

  const angle = angleOfAttack(airflow);
  // At rest on its wheels, the slightest bounce is a steep angle of attack.
  const stalled =
    !grounded && (Math.abs(angle) > aero.stallAngle || speed < STALL_SPEED_FACTOR * definition.minSpeed);
  const warning = steer(context, speed, grounded) ?? (stalled ? 'Stall · lower nose and gain airspeed' : '');
  context.report({
    speedF: Math.max(0, airflow.z),
    airspeed: speed,
    angleOfAttack: angle,
    throttle,
    grounded,
    stalled,
    warning,
    gearVisible: grounded || altitude < GEAR_HEIGHT,
  });
}

/** Applies the attitude assist. Returns a warning if a limit overrides the pilot. */
function steer(context: VehicleContext<JetSpec>, speed: number, grounded: boolean): string | undefined {
  const { gravity, definition, input, driver, vehicle, mapCenter } = context;
  const { aero, assist } = definition.physics;
  const { heading, position } = vehicle;
  let warning: string | undefined;
  let pitch = wantedPitch(context, speed, grounded);
  if (position[1] > definition.ceiling) {
    pitch = Math.min(PITCH.ceiling, pitch);
    warning = 'Altitude limit · descend';
  }
  let yaw = heading;
  if (driver) yaw = input.moveX ? heading - (input.moveX * Math.PI) / 2 : driver.yaw + Math.PI;
  const dx = mapCenter.x - position[0];
  const dz = mapCenter.z - position[2];
  if (Math.hypot(dx, dz) > definition.airspace) {
    yaw = headingFromDir(dx, dz);
    warning = 'Leaving airspace · returning';
  }
  const error = wrapAngle(yaw - heading);
  let bank = 0;
  if (!grounded) {
    bank = clamp(-TURN.bank * error, -assist.maxBank, assist.maxBank);
    // The nose may only lead by the turn rate that the assist's force can sustain at this speed.
    const sustainable = (gravity * assist.maxCorrectionG * TURN.forceShare) / Math.max(speed, 1);
    const rate = Math.min(definition.yawRate, sustainable, Math.abs(error) * assist.turnResponse);
    const lead = assist.strength > 0 ? (rate * assist.damping) / assist.strength : 0;
    yaw = heading + clamp(error, -lead, lead);
  }
  context.attitude(orientation(-pitch, yaw, bank), {
    strength: assist.strength,
    damping: assist.damping,
    authority: grounded ? GROUND_AUTHORITY : Math.min(1, (speed / aero.controlSpeed) ** 2),
  });
  return warning;
}

function wantedPitch(context: VehicleContext<JetSpec>, speed: number, grounded: boolean): number {
  const { definition, input, driver, memory } = context;
  const { keyboardPitch, pitchLimit } = definition.physics.assist;
  let pitch = PITCH.unmanned;
  if (driver) {
    const held = input.up ? keyboardPitch : -keyboardPitch;
    pitch = clamp(input.up || input.down ? held : driver.pitch, -pitchLimit, pitchLimit);
    if (memory.climbOut) pitch = Math.max(PITCH.climbOut, pitch);
  }
  // After a bounce it comes down again, even if the pilot looks up.
  if (memory.landed) return grounded ? 0 : Math.min(0, pitch);
  if (!grounded) return pitch;
  const isRotating = speed > TAKE_OFF.rotation * definition.takeoffSpeed;
  return isRotating ? clamp(pitch, PITCH.minRotation, PITCH.maxRotation) : 0;
}
