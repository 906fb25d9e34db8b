import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';

/** Seconds for which something has to stay under the crosshair before the character turns to it. */
const SETTLE_SECONDS = 0.08;
/** In 1/m, as the nearness: the inverse of the distance ahead. Turns that are proportional to smaller changes aren't seen. */
const MAX_STEP = 0.05;
const MAX_CHANGE_PER_SECOND = 5;
/** Metres. */
const MIN_DEPTH = 0.3;

const toTarget = new V();

/**
 * Where a character beside its camera faces. What passes under the crosshair, such as a fence, would otherwise turn it to
 * and fro in every frame. Shots go to the target itself.
 */
export class SteadyFacing {
  #nearness: number | undefined;
  #unsettled = 0;

  reset(): void {
    this.#nearness = undefined;
  }

  /** Moves the target along the crosshair's direction to the distance from the body at which the character faces. */
  settle(target: V, body: V, direction: V, dt: number): V {
    const depth = toTarget.copy(target).sub(body).dot(direction);
    if (!(depth > MIN_DEPTH)) return target;
    const nearness = 1 / depth;
    const last = this.#nearness ?? nearness;
    const change = nearness - last;
    const isSteady = Math.abs(change) <= MAX_STEP;
    this.#unsettled = isSteady ? 0 : this.#unsettled + dt;
    const rate = this.#unsettled > SETTLE_SECONDS ? MAX_CHANGE_PER_SECOND * dt : 0;
    const reach = isSteady ? MAX_STEP : rate;
    this.#nearness = last + clamp(change, -reach, reach);
    return toTarget.copy(target).addScaledVector(direction, 1 / this.#nearness - depth);
  }
}
