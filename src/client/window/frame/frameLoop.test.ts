import { expect, test, vi } from 'vitest';
import { runFrames, yieldToTasks } from './frameLoop.ts';

/** A display whose frames come when the test says so. */
function display() {
  let next: FrameRequestCallback = () => {};
  return {
    request: (frame: FrameRequestCallback) => {
      next = frame;
    },
    show: (...times: readonly number[]) => {
      for (const time of times) next(time);
    },
  };
}

test('a frame takes the time that has passed, never backwards and never much', () => {
  const { request, show } = display();
  const step = vi.fn();
  const after = vi.fn();
  runFrames({ step, after }, request);
  show(1000, 1016, 5000, 4000, 4020);
  expect(step.mock.calls.map(([dt]) => dt)).toEqual([0, 0.016, 0.05, 0, 0.02]);
  expect(after.mock.calls.map(([passed]) => passed)).toEqual([0, 16, 3984, -1000, 20]);
});

test('frames that fail cost themselves alone, and only the first are told', () => {
  const { request, show } = display();
  const after = vi.fn();
  const log = vi.fn();
  let steps = 0;
  const step = (): void => {
    steps++;
    throw new Error(`frame ${steps}`);
  };
  runFrames({ step, after }, request, log);
  show(1, 2, 3, 4, 5, 6, 7);
  expect([steps, after.mock.calls.length]).toEqual([7, 7]);
  expect(log.mock.calls.map(([failure]) => failure.message)).toEqual(
    [1, 2, 3, 4, 5].map((n) => `frame ${n}`),
  );
});

test('other tasks get their turn where the browser puts frames first', async () => {
  const LIMIT = 100_000;
  let frames = 0;
  // Node runs microtasks before everything else.
  const request = yieldToTasks((frame) => queueMicrotask(() => frame(0)));
  request(function frame() {
    if (++frames < LIMIT) request(frame);
  });
  await new Promise((done) => setImmediate(done));
  expect(frames).toBeLessThan(LIMIT);
});

test('behind a menu, every frame is drawn', () => {
  const request = vi.fn();
  const next = yieldToTasks(request, () => false);
  for (let frame = 0; frame < 3; frame++) next(() => {});
  expect(request).toHaveBeenCalledTimes(3);
});
