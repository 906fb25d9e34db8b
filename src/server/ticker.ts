import type { CleanUp } from '#core/disposal.ts';

/** After a longer delay the remaining ticks are dropped, so that the sockets get their turn. */
const MAX_CATCH_UP_TICKS = 5;

/** Calls `tick` at a fixed rate per second, without drift. Returns the function that stops it. */
export function startTicker(rate: number, tick: () => void): CleanUp {
  const intervalMs = 1000 / rate;
  let dueAt = performance.now() + intervalMs;
  let timer = setTimeout(run, intervalMs);

  function run(): void {
    for (let count = 0; count < MAX_CATCH_UP_TICKS && performance.now() >= dueAt; count++) {
      dueAt += intervalMs;
      tick();
    }
    dueAt = Math.max(dueAt, performance.now());
    timer = setTimeout(run, Math.ceil(dueAt - performance.now()));
  }

  return () => clearTimeout(timer);
}
