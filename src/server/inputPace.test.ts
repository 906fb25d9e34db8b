import { expect, test } from 'vitest';
import { InputPace } from './inputPace.ts';

const SECONDS = 20;

/** How a client that makes an input each tick may deliver them: how many of those it holds back go out in a tick. */
test.each<[string, (tick: number, held: number) => number]>([
  ['all at once after 100 ms', (tick, held) => (tick % 6 ? 0 : held)],
  ['all at once after 250 ms', (tick, held) => (tick % 15 ? 0 : held)],
  ['all at once after 400 ms', (tick, held) => (tick % 24 ? 0 : held)],
  ['none for 250 ms, then two at a time', (tick) => (tick % 40 < 15 ? 0 : 2)],
  ['every second one', (tick) => tick % 2],
  ['three for each', () => 3],
  ['none for 15 s, then all that the limit lets through', (tick) => (tick === 900 ? 90 : Number(tick > 900))],
])('who delivers inputs so gains no time, and stands still for little of it: %s', (_name, deliver) => {
  const pace = new InputPace(60);
  let [held, queued, moved] = [0, 0, 0];
  const movedAt = [0];
  for (let tick = 1; tick <= SECONDS * 60; tick++) {
    held++;
    const sent = deliver(tick, held);
    held = Math.max(0, held - sent);
    queued += sent;
    const { inputs, steps, seconds } = pace.next(queued, sent > 0, true, (1000 * tick) / 60);
    queued -= inputs;
    moved += Math.max(0, steps - 1) / 60 + seconds;
    expect(moved).toBeLessThan((tick + 0.5) / 60);
    movedAt.push(moved);
    expect(moved - (movedAt.at(-61) ?? 0)).toBeLessThan(1.3);
  }
  expect(moved).toBeGreaterThan(0.9 * SECONDS);
});

test('late inputs hold up those who drive, row or swim by a few steps at most', () => {
  expect(new InputPace(60).next(5, true, false, 0).inputs).toBe(3);
});
