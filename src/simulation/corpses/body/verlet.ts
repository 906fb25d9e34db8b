// Fixed-step Verlet integration. A velocity is the displacement of one step, so the step length must never vary.
import { V } from '#core/vector.ts';

export const VERLET_STEP_SECONDS = 1 / 60;
/** Time beyond this many steps per call is dropped. */
const MAX_STEPS = 8;
const ROUNDING_SECONDS = 1e-9;
/** A body sleeps after resting for this long. */
export const SLEEP_AFTER_SECONDS = 1.5;

/** A fixed-timestep accumulator. */
export class StepAccumulator {
  #seconds = 0;

  /** Adds `dt` seconds and returns the number of steps that are due. */
  advance(dt: number): number {
    if (!(dt > 0)) return 0;
    this.#seconds = Math.min(this.#seconds + dt, MAX_STEPS * VERLET_STEP_SECONDS);
    const steps = Math.floor((this.#seconds + ROUNDING_SECONDS) / VERLET_STEP_SECONDS);
    this.#seconds = Math.max(0, this.#seconds - steps * VERLET_STEP_SECONDS);
    return steps;
  }
}

const velocity = new V();

/** Advances a point by one step under `gravity` (m/s²). Returns its squared velocity in metres per step. */
export function integrate(point: V, previous: V, damping: number, gravity: number): number {
  velocity.subVectors(point, previous).multiplyScalar(damping);
  previous.copy(point);
  point.add(velocity);
  point.y -= gravity * VERLET_STEP_SECONDS ** 2;
  return velocity.lengthSq();
}
