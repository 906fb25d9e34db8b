import { EventEmitter } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { Client } from './client.ts';

test.each([
  ['by satellite', { usual: 650, now: 650, inputDelay: 0 }, false],
  ['while an upload holds up what the client sends', { usual: 40, now: 400, inputDelay: 350 }, false],
  ['while snapshots pile up on the way', { usual: 40, now: 450, inputDelay: 10 }, true],
  ['after both', { usual: 40, now: 900, inputDelay: 850 }, true],
])('a client that answers late %s: %o is congested: %s', (_case, { usual, now, inputDelay }, isCongested) => {
  let time = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => time);
  onTestFinished(() => clock.mockRestore());
  const socket = Object.assign(new EventEmitter(), { ping() {} });
  const client = new Client(socket as unknown as WebSocket, '');
  client.ping();
  time = usual;
  socket.emit('pong');
  client.inputDelayMs = inputDelay;
  for (const end = time + now; time < end; time += 50) client.ping();
  expect(client.isCongested).toBe(isCongested);
});
