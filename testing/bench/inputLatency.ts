import type { Page } from 'playwright-core';
import { report, summary } from './measure.ts';

const LIMIT_MS = 50;
const RUNS = 9;

declare global {
  var latencies: number[];
}

/** Runs in the page. */
function recordLatencies(type: string): void {
  const times: number[] = [];
  globalThis.latencies = times;
  const onEvent = (): void => {
    const start = performance.now();
    // The page's own frame callback was requested earlier, so it runs first.
    requestAnimationFrame(() => times.push(performance.now() - start));
  };
  window.addEventListener(type, onEvent, { capture: true });
}

/** Reports the median time from an input event of `type` to the end of the frame that shows it. */
export async function reportLatency(
  page: Page,
  name: string,
  type: string,
  act: (run: number) => Promise<unknown>,
): Promise<void> {
  await page.evaluate(recordLatencies, type);
  for (let run = 0; run < RUNS; run++) await act(run);
  await page.waitForFunction((runs) => latencies.length >= runs, RUNS);
  report(name, summary(await page.evaluate(() => latencies)).median, 'ms', LIMIT_MS);
}
