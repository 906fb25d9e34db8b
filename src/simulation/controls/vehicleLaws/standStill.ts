import type { VehicleContext } from '../vehicleController.ts';
import { bodyFrame, FALL_SHARE, scaled } from './bodyFrame.ts';

/** m/s below which a vehicle without input is held. */
export const HOLDING_SPEED = 0.5;
/** The static friction, in m/s². */
const FRICTION = 7;

/**
 * Keeps a vehicle with braked wheels from creeping down a slope. The engine's wheels only know sliding friction. Returns
 * whether it stands.
 */
export function standStill(context: VehicleContext): boolean {
  const { body, dt, gravity, suspension } = context;
  if (!suspension?.contacts().includes(true)) return false;
  const { velocity, up } = bodyFrame(body);
  // The mean velocity of the coming step.
  velocity.y -= gravity * dt * FALL_SHARE;
  velocity.addScaledVector(up, -velocity.dot(up));
  const slip = velocity.length();
  if (slip < HOLDING_SPEED) context.impulse(scaled(velocity.clampLength(0, FRICTION * dt), -body.mass));
  return slip < FRICTION * dt;
}
