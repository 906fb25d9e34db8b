import type { CleanUp } from '#core/disposal.ts';

/** A server that is further behind drops the ticks before these. */
const MAX_CATCH_UP_TICKS = 5;

/**
 * Calls `tick` at a fixed rate per second, without drift. Returns the function that stops it.
 *
 * Sockets get their turn after every tick, also while the server catches up. Each turn sends a player only one compressed
 * message, so on a slow computer they would otherwise pile up.
 */
export function startTicker(rate: number, tick: () => void): CleanUp {
  const intervalMs = 1000 / rate;
  let dueAt = performance.now() + intervalMs;
  let timer = setTimeout(run, intervalMs);
  let immediate: NodeJS.Immediate | undefined;

  function run(): void {
    if (performance.now() >= dueAt) {
      dueAt += intervalMs;
      tick();
    }
    const now = performance.now();
    dueAt = Math.max(dueAt, now - MAX_CATCH_UP_TICKS * intervalMs);
    if (dueAt > now) timer = setTimeout(run, Math.ceil(dueAt - now));
    else immediate = setImmediate(run);
  }

  return () => {
    clearTimeout(timer);
    clearImmediate(immediate);
  };
}
