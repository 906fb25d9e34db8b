import { expect, test } from 'vitest';
import { PlaybackClock } from './playbackClock.ts';
import { ServerClock } from './serverClock.ts';

const FRAME = 1 / 60;

/** Draws 40 s of 20 snapshots a second. `heldUntil` returns when a line lets go what is sent at a time, in seconds. */
function play(heldUntil: (sentAt: number) => number) {
  const [server, playback] = [new ServerClock(), new PlaybackClock(0.12)];
  const frames: { at: number; drawn: number; extraDelay: number }[] = [];
  let [next, newest] = [1, 0];
  for (let at = 1; at < 40; at += FRAME) {
    for (; Math.max(next, heldUntil(next)) <= at; next += 0.05) {
      newest = next;
      server.observe(next, Math.max(next, heldUntil(next)) * 1000);
    }
    const drawn = Math.min(playback.advance(server.timeAt(at * 1000), newest, 0.2), newest);
    if (at > 2) frames.push({ at, drawn, extraDelay: playback.extraDelay });
  }
  const steps = frames.slice(1).map(({ drawn }, n) => drawn - (frames[n]?.drawn ?? 0));
  const extraAt = (time: number) => frames.find(({ at }) => at > time)?.extraDelay;
  const drawnAt = (time: number) => frames.find(({ at }) => at > time)?.drawn;
  return { extraAt, drawnAt, shortest: Math.min(...steps), longest: Math.max(...steps) };
}

test('late snapshots delay what is drawn for as long as they keep coming, without a leap', () => {
  const even = play(() => 0);
  expect([even.extraAt(39), even.shortest, even.longest].map((value) => value?.toFixed(3))).toEqual([
    '0.000',
    '0.017',
    '0.017',
  ]);
  // Every other second until 20 s, everything is held up for 150 ms.
  const lossy = play((sentAt) => (sentAt < 20 && sentAt % 2 < 0.15 ? sentAt - (sentAt % 2) + 0.15 : 0));
  expect(lossy.extraAt(19)).toBeCloseTo(0.08, 1);
  expect(lossy.extraAt(39)).toBe(0);
  expect(lossy.shortest).toBeGreaterThanOrEqual(0);
  expect(lossy.longest).toBeLessThan(1.2 * FRAME);
});

test.each<[string, (sentAt: number) => number]>([
  ['all at once', () => 12],
  ['one after another', (sentAt) => 12 + 0.6 * (sentAt - 10)],
  ['with more packets lost', (sentAt) => 12 + 0.2 * Math.floor(2 * (sentAt - 10))],
])('an outage delays nothing for longer, and turns no time back: %s', (_name, heldUntil) => {
  const { extraAt, shortest } = play((sentAt) => (sentAt > 10 && sentAt < 12 ? heldUntil(sentAt) : 0));
  expect(extraAt(14)).toBe(0);
  expect(shortest).toBeGreaterThanOrEqual(0);
});

test('a server that has stood still is soon drawn as evenly as before, and nothing moves backwards', () => {
  // Its clock is a little fast, so each snapshot is less late than the last.
  const { drawnAt, shortest } = play((sentAt) => (sentAt > 10 ? sentAt + 2 - 1e-5 * (sentAt - 10) : 0));
  expect(drawnAt(14)).toBeCloseTo(14 - 2 - 0.12, 1);
  expect(shortest).toBeGreaterThanOrEqual(0);
});
