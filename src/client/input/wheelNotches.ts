/** `wheelDeltaY` of one notch of a mouse wheel. A touchpad's is hardly ever a multiple of it. */
const NOTCH_DELTA = 120;
/** How far a touchpad scrolls for each notch after the first. */
const NOTCH_PIXELS = 100;
/** A touchpad's events are closer together. On macOS, nothing else tells a mouse wheel's from them. */
const PAUSE_MS = 60;

type Scroll = Pick<WheelEvent, 'deltaY' | 'deltaMode' | 'timeStamp'> &
  Partial<Pick<WheelEvent, 'deltaX' | 'shiftKey'>> & { readonly wheelDeltaY?: number };

/** Counts notches, also on a touchpad, which sends many small events while the fingers move. */
export class WheelNotches {
  #pixels = 0;
  #lastTime = Number.NEGATIVE_INFINITY;

  /** Returns 1 if the event completes a notch down, −1 for a notch up, and else 0. */
  add({ deltaX = 0, deltaY, deltaMode, shiftKey, timeStamp, wheelDeltaY }: Scroll): number {
    // While Shift is held, as for sprinting, macOS turns the wheel's movement sideways.
    const delta = deltaY || (shiftKey ? deltaX : 0);
    if (delta === 0) return 0;
    const isMouse = deltaMode !== 0 || (!!wheelDeltaY && wheelDeltaY % NOTCH_DELTA === 0);
    const isFirst = timeStamp - this.#lastTime > PAUSE_MS;
    this.#lastTime = timeStamp;
    this.#pixels += delta;
    if (!isMouse && !isFirst && Math.abs(this.#pixels) < NOTCH_PIXELS) return 0;
    this.#pixels = 0;
    return Math.sign(delta);
  }
}
