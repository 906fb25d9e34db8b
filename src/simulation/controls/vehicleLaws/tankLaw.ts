import type { TankSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import type { VehicleContext } from '../vehicleController.ts';
import { bodyFrame, targetSpeed } from './bodyFrame.ts';
import { standStill } from './standStill.ts';

/** How much faster than the turn rate requires the tracks are asked to run, against their sideways friction. */
const TRACK_TURN_FACTOR = 1.5;
/** m/s below which a track without input is held by its brakes alone. The engine ignores the brake of a driven wheel. */
const BRAKING_SPEED = 2;

/** Skid steering: each track pursues its own speed, and a yaw torque helps the turn. */
export function tankLaw(context: VehicleContext<TankSpec>): void {
  const { dt, definition, input, suspension, body } = context;
  const { accel, turnRate, physics } = definition;
  const { halfTrack } = physics.suspension;
  const { moveY: throttle = 0, moveX: turn = 0 } = input;
  const { velocity, forward } = bodyFrame(body);
  let speed = velocity.dot(forward);
  if (suspension) {
    const target = targetSpeed(throttle, definition);
    const isIdle = throttle === 0 && turn === 0;
    const brake = isIdle ? physics.brake : 0;
    const { count } = suspension;
    for (let index = 0; index < count; index++) {
      const lever = suspension.connection(index)[0] > 0 ? halfTrack : -halfTrack;
      const trackSpeed = speed - body.angularVelocity[1] * lever;
      const wanted = target + turn * lever * turnRate * TRACK_TURN_FACTOR;
      const isHeld = isIdle && Math.abs(trackSpeed) < BRAKING_SPEED;
      const acceleration = isHeld ? 0 : clamp((wanted - trackSpeed) * physics.driveGain, -accel, accel);
      suspension.wheel(index, { engineForce: (acceleration * body.mass) / count, brake });
    }
    suspension.step();
    if (isIdle && standStill(context)) speed = 0;
    if (suspension.contacts().includes(true)) {
      const yawError = -turn * turnRate - context.body.angularVelocity[1];
      context.torqueImpulse([0, yawError * body.inertia[1] * physics.turnAssist * dt, 0]);
    }
  }
  context.report({ speedF: speed });
}
