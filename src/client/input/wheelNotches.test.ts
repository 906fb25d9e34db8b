import { expect, it } from 'vitest';
import { WheelNotches } from './wheelNotches.ts';

const times = (
  count: number,
  event: { deltaX?: number; deltaY: number; wheelDeltaY: number; deltaMode?: number; shiftKey?: boolean },
  ms: number,
) => Array.from({ length: count }, (_, n) => ({ deltaMode: 0, ...event, timeStamp: n * ms }));

it.each([
  ['a swipe on a touchpad', times(40, { deltaY: 12, wheelDeltaY: -36 }, 8), 5],
  ['a mouse wheel turned quickly', times(5, { deltaY: 100, wheelDeltaY: -120 }, 8), 5],
  ['a mouse that scrolls by pages', times(5, { deltaY: -1, wheelDeltaY: 40, deltaMode: 2 }, 8), -5],
  [
    'a mouse on macOS, whose events are as small as a touchpad’s',
    times(5, { deltaY: 4, wheelDeltaY: -12 }, 70),
    5,
  ],
  [
    'a mouse on macOS while sprinting',
    times(5, { deltaX: -4, deltaY: 0, wheelDeltaY: 0, shiftKey: true }, 70),
    -5,
  ],
])('counts the notches of %s', (_, events, expected) => {
  const notches = new WheelNotches();
  expect(events.reduce((sum, event) => sum + notches.add(event), 0)).toBe(expected);
});
