import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { startTicker } from './ticker.ts';

test('sockets get their turn after each tick of an overloaded server', async () => {
  const rate = 1000;
  let ticks = 0;
  const stop = startTicker(rate, () => {
    ticks++;
    const end = performance.now() + 3000 / rate;
    while (performance.now() < end);
  });
  let most = 0;
  while (ticks < 20) {
    const before = ticks;
    await nextTurn();
    most = Math.max(most, ticks - before);
  }
  stop();
  const stopped = ticks;
  for (let turn = 0; turn < 3; turn++) await nextTurn();
  expect({ most, late: ticks - stopped }).toEqual({ most: 1, late: 0 });
});
