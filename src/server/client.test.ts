import { EventEmitter } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { Client } from './client.ts';

const INTERVAL_MS = 50;

/** Milliseconds: what an answer takes, of which `delay` begins after a while, and what each snapshot occupies the line. */
interface Line {
  readonly roundTrip: number;
  readonly delay?: number;
  readonly transfer?: number;
}

test.each<[string, Line, { readonly rate: number; readonly maxWait: number }]>([
  ['by satellite', { roundTrip: 650 }, { rate: 20, maxWait: 700 }],
  ['while an upload delays the answers', { roundTrip: 40, delay: 800 }, { rate: 6, maxWait: 900 }],
  ['while an upload delays them by more', { roundTrip: 40, delay: 1500 }, { rate: 3, maxWait: 1600 }],
  ['on a line for 12 snapshots a second', { roundTrip: 40, transfer: 83 }, { rate: 11, maxWait: 800 }],
  ['on a line for 6', { roundTrip: 40, transfer: 166 }, { rate: 5, maxWait: 1500 }],
])('a player gets snapshots %s: %o', (_case, { roundTrip, delay = 0, transfer = 0 }, { rate, maxWait }) => {
  let now = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  const answers: { readonly sentAt: number; readonly dueAt: number }[] = [];
  let isFreeAt = 0;
  const ping = () => {
    isFreeAt = Math.max(isFreeAt, now) + transfer;
    answers.push({ sentAt: now, dueAt: isFreeAt + roundTrip + (now > 5000 ? delay : 0) });
  };
  const socket = Object.assign(new EventEmitter(), { ping });
  const client = new Client(socket as unknown as WebSocket, '');
  const waits: number[] = [];
  let lastAt = 0;
  let longestGap = 0;
  for (; now < 30_000; now += INTERVAL_MS) {
    for (; (answers[0]?.dueAt ?? Infinity) <= now; socket.emit('pong')) {
      const { sentAt } = answers.shift() as (typeof answers)[number];
      if (sentAt > 10_000) waits.push(now - sentAt);
    }
    if (client.isCongested) continue;
    if (now > 10_000) longestGap = Math.max(longestGap, now - lastAt);
    lastAt = now;
    client.ping();
  }
  expect(waits.length / 20).toBeGreaterThanOrEqual(rate * 0.95);
  expect(longestGap).toBeLessThanOrEqual(250);
  expect(Math.max(...waits)).toBeLessThanOrEqual(maxWait);
});
