import { MAX_FRAME_SECONDS } from '#core/clock.ts';

const MAX_LOGGED_FAILURES = 5;

interface FrameWork {
  /** `dt` in seconds. */
  step(dt: number): void;
  /** Runs after every step, failed or not, with the time since the previous frame and the time that the step took. */
  after(frameMs: number, workMs: number): void;
}

/** Schedules the next frame. Tests replace `requestFrame` to run frames by hand. */
export interface FrameScheduler {
  requestFrame(frame: FrameRequestCallback): unknown;
}

/**
 * While a key repeats, Chromium puts frames before all other tasks, so slow frames would leave the server's messages no
 * time. Where no other task has run since the previous frame, the next one is only requested once one has.
 *
 * @param mayWait false behind a menu: when it closes, the browser would show the page before the game has drawn
 */
export function yieldToTasks(
  request: FrameScheduler['requestFrame'],
  mayWait = (): boolean => true,
): FrameScheduler['requestFrame'] {
  const { port1, port2 } = new MessageChannel();
  let isWaiting = false;
  let held: FrameRequestCallback | undefined;
  port1.onmessage = () => {
    isWaiting = false;
    const frame = held;
    held = undefined;
    if (frame) request(frame);
  };
  return (frame) => {
    if (isWaiting && mayWait()) {
      held = frame;
      return;
    }
    if (!isWaiting) port2.postMessage(undefined);
    isWaiting = true;
    request(frame);
  };
}

/** Starts the frame loop. A step that throws never stops it. */
export function runFrames(
  { step, after }: FrameWork,
  request: FrameScheduler['requestFrame'],
  log: (failure: unknown) => void = console.error,
): void {
  let lastTime: number | undefined;
  let failures = 0;
  request(function frame(time) {
    request(frame);
    const frameMs = time - (lastTime ?? time);
    lastTime = time;
    const start = performance.now();
    try {
      step(Math.min(Math.max(frameMs / 1000, 0), MAX_FRAME_SECONDS));
    } catch (failure) {
      if (failures++ < MAX_LOGGED_FAILURES) log(failure);
    } finally {
      after(frameMs, performance.now() - start);
    }
  });
}
