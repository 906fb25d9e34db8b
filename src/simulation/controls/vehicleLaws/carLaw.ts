import type { CarSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { approach, clamp } from '#core/math.ts';
import type { VehicleContext } from '../vehicleController.ts';
import { bodyFrame, orientation, scaled, targetSpeed } from './bodyFrame.ts';
import { freeWedged } from './freeWedged.ts';
import { HOLDING_SPEED, standStill } from './standStill.ts';

/** Smoothed steering and throttle on raycast wheels. Asking against the direction of travel brakes first. */
export function carLaw(context: VehicleContext<CarSpec>): void {
  const { dt, definition, input, memory, suspension, body } = context;
  const { centeringResponse = 4, steeringResponse = 2.5, throttleResponse = 3 } = definition.physics;
  const { steeringAngle = 0.55, speedSteering = 0.35, driveGain = 2.5, drag = 0.015 } = definition.physics;
  const { reverseThreshold = 0.7, brakeDeceleration = 12, rollingDeceleration = 1 } = definition.physics;
  const { wheels = [], alignAssist = 0, alignDamping = 3 } = definition.physics;
  if (!suspension || wheels.length < 2 || suspension.count !== wheels.length) {
    throw new Error('Wheeled vehicles require matching authored suspension wheels');
  }
  const { velocity, forward } = bodyFrame(body);
  const speed = velocity.dot(forward);
  const request = clamp(input.moveY ?? 0, -1, 1);
  const steerRequest = clamp(-(input.moveX ?? 0), -1, 1);

  const lastSteering = Number(memory.steering ?? 0);
  const steerRate = Math.abs(steerRequest) < Math.abs(lastSteering) ? centeringResponse : steeringResponse;
  const steering = approach(lastSteering, steerRequest, steerRate * dt);
  const throttle = approach(Number(memory.throttle ?? 0), request, throttleResponse * dt);
  const speedFraction = Math.min(1, Math.abs(speed) / Math.max(1, definition.maxSpeed));
  const wheelAngle = steering * steeringAngle * (1 - speedFraction * (1 - speedSteering));
  memory.steering = steering;
  memory.throttle = throttle;
  memory.wheelSteering = wheelAngle;

  const isBraking = request !== 0 && speed * request < -reverseThreshold;
  const target = targetSpeed(throttle * request < 0 ? 0 : throttle, definition);
  const acceleration =
    isBraking || request === 0 ? 0 : clamp((target - speed) * driveGain, -definition.accel, definition.accel);
  const coasting = request === 0 ? rollingDeceleration : 0;
  const isHeld = !context.driver || (request === 0 && Math.abs(speed) < HOLDING_SPEED);
  const deceleration = isBraking || isHeld ? brakeDeceleration : coasting;
  let drivenCount = 0;
  let brakedCount = 0;
  for (const { driven, braked } of wheels) {
    if (driven) drivenCount++;
    if (braked) brakedCount++;
  }
  let index = 0;
  for (const wheel of wheels) {
    suspension.wheel(index++, {
      steering: wheel.steering ? wheelAngle : 0,
      engineForce: wheel.driven ? (body.mass * acceleration) / drivenCount : 0,
      brake: wheel.braked ? (body.mass * deceleration * dt) / brakedCount : 0,
    });
  }
  suspension.step();
  const stands = isHeld && standStill(context);
  freeWedged(context, request, speed);

  context.impulse(scaled(velocity.fromArray(context.body.velocity), -body.mass * drag * dt));
  if (alignAssist > 0 && suspension.contacts().includes(true)) {
    const upright = orientation(0, context.vehicle.heading, 0);
    context.attitude(upright, { strength: alignAssist, damping: alignDamping });
  }
  context.report({ speedF: stands ? 0 : speed, throttle: Math.abs(throttle), steering: wheelAngle });
}
