// Main-thread cost of a frame: a player among thirty characters on the city square, at medium quality. Measures the
// thread's CPU time, which excludes GPU waits and preemption by other processes.
import { report, summary, type Timing } from '#testing/bench/measure.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

const CHARACTER_COUNT = 30;
const LIMIT = 5;
const FRAMES = 20;
const RUNS = 9;

const { page, close } = await openSourcePage();
page.setDefaultTimeout(300_000);
page.on('pageerror', (error) => console.error(`  ${error.message}`));
try {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const threadTime = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return (metrics.find(({ name }) => name === 'ThreadTime')?.value ?? Number.NaN) * 1000;
  };

  /** Milliseconds per frame: back to back (`run`) or at display rate (`play`). */
  const measure = async (how: 'run' | 'play', part: string): Promise<Timing> => {
    const times: number[] = [];
    for (let run = -2; run < RUNS; run++) {
      // Drain the GPU first: waiting for it busy-polls, which would count as CPU time.
      await page.evaluate('square.waitForGpu()');
      const start = await threadTime();
      await page.evaluate(`square.${how}('${part}', ${FRAMES})`);
      if (run >= 0) times.push(((await threadTime()) - start) / FRAMES);
    }
    return summary(times);
  };

  await page.evaluate("import('/testing/bench/crowdedSquare.ts')");
  const alone = await measure('run', 'frame');
  await page.evaluate(`square.addCrowd(${CHARACTER_COUNT})`);
  // Other processes inflate even CPU time, so report the fastest of many runs.
  const frame = await measure('run', 'frame');
  report(`a frame with ${CHARACTER_COUNT} characters`, frame.min, 'ms', LIMIT);
  report('  median', frame.median, 'ms');
  for (const part of ['simulation', 'presentation', 'drawing']) {
    report(`  ${part}`, (await measure('run', part)).min, 'ms');
  }
  report('  draw calls', (await page.evaluate('square.calls()')) as number, '');
  const played = await measure('play', 'frame');
  const timers = await measure('play', 'nothing');
  report('  at display rate, with cold caches', played.min - timers.min, 'ms', LIMIT);
  report('    median', played.median - timers.median, 'ms');
  report('a frame with only the player', alone.min, 'ms');
} finally {
  await close();
}
