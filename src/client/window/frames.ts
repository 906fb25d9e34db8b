/** Seconds: after a long gap the world goes on from where it was. */
const LONGEST = 0.05;
const LOGGED = 5;

export interface FrameWork {
  /** One frame's work; `dt` in seconds. */
  step(dt: number): void;
  /** After every frame, whatever became of it: the time since the one before and the time of the work, in ms. */
  after(passed: number, worked: number): void;
}

/** Works whenever the display asks for a frame, from now on. One that fails costs itself alone. */
export function runFrames(
  { step, after }: FrameWork,
  request: (frame: FrameRequestCallback) => unknown = requestAnimationFrame,
  log: (failure: unknown) => void = console.error,
): void {
  let last: number | undefined;
  let failures = 0;
  request(function frame(time) {
    // First of all, so that nothing that follows can end the loop.
    request(frame);
    const passed = time - (last ?? time);
    last = time;
    const start = performance.now();
    try {
      step(Math.min(Math.max(passed / 1000, 0), LONGEST));
    } catch (failure) {
      if (failures++ < LOGGED) log(failure);
    } finally {
      after(passed, performance.now() - start);
    }
  });
}
