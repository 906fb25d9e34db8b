import type { CarSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import type { VehicleContext } from '../vehicleController.ts';
import { bodyFrame, scaled } from './bodyFrame.ts';

/** The least throttle that counts, and the speed in m/s below which it has no effect. */
const BLOCKED = { throttle: 0.5, speed: 0.3 };
/** Seconds for which a car has to be blocked in each direction. After `most` it is pushed no harder. */
const SECONDS = { least: 1, most: 3 };
/** m/s that the push adds for each further second. */
const PUSH_SPEED = 2;
/** Metres below the ground at which something presses a car onto its springs. */
const PRESSED_DEPTH = 0.08;
/** The vertical part of the up direction below which a car lies on its side. */
const MIN_UPRIGHT = 0.5;

/**
 * Frees a car whose wheels can't, such as one that is wedged between eaves and the crate under its hull. Only one that
 * stood still with full throttle ahead and also in reverse is pushed, so all others drive as without this.
 */
export function freeWedged(context: VehicleContext<CarSpec>, throttle: number, speed: number): void {
  const { dt, memory } = context;
  if (Math.abs(throttle) < BLOCKED.throttle) return;
  const direction = Math.sign(throttle);
  const isBlocked = Math.abs(speed) < BLOCKED.speed;
  const blockedSeconds = (name: string, isAsked: boolean): number => {
    // Each metre that it moves takes back a second.
    const rate = isBlocked ? Number(isAsked) : -Math.abs(speed);
    const seconds = clamp(Number(memory[name] ?? 0) + rate * dt, 0, SECONDS.most);
    memory[name] = seconds;
    return seconds;
  };
  const ahead = blockedSeconds('blockedAhead', direction > 0);
  const behind = blockedSeconds('blockedBehind', direction < 0);
  const excess = Math.min(ahead, behind) - SECONDS.least;
  const push = excess * PUSH_SPEED - speed * direction;
  if (excess <= 0 || push <= 0) return;
  const { body, suspension } = context;
  const isCaught = suspension?.contacts().includes(false) || context.altitude() < -PRESSED_DEPTH;
  const { forward, up } = bodyFrame(body);
  if (isCaught && up.y > MIN_UPRIGHT) context.impulse(scaled(forward, body.mass * direction * push));
}
