import { EventEmitter } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { Client } from './client.ts';

let time = 0;

/** A client that has answered one ping, after `roundTrip` milliseconds. */
function createClient(roundTrip: number) {
  time = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => time);
  onTestFinished(() => clock.mockRestore());
  const socket = Object.assign(new EventEmitter(), { ping() {} });
  const client = new Client(socket as unknown as WebSocket, '');
  client.ping();
  time = roundTrip;
  socket.emit('pong');
  return client;
}

test.each([
  ['by satellite', { usual: 650, now: 650, inputDelay: 0 }, false],
  ['while an upload holds up what the client sends', { usual: 40, now: 400, inputDelay: 350 }, false],
  ['while snapshots pile up on the way', { usual: 40, now: 450, inputDelay: 10 }, true],
  ['after both', { usual: 40, now: 900, inputDelay: 850 }, true],
])('a client that answers late %s: %o is congested: %s', (_case, { usual, now, inputDelay }, isCongested) => {
  const client = createClient(usual);
  client.inputDelayMs = inputDelay;
  for (const end = time + now; time < end; time += 50) client.ping();
  expect(client.isCongested).toBe(isCongested);
});

test('a pause does not prolong itself', () => {
  const client = createClient(40);
  client.ping();
  time += 600;
  client.ping();
  expect(client.isCongested).toBe(false);
});
