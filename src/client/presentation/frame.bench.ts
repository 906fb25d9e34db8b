// Main-thread cost of a frame: a player among thirty characters on the city square, at medium quality. Measures the
// thread's CPU time, which excludes GPU waits and preemption by other processes.
import { ARITHMETIC } from '#testing/bench/arithmetic.ts';
import { compare, report, summary, type Timing } from '#testing/bench/measure.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

const CHARACTER_COUNT = 30;
/** Relative to the baseline. */
const LIMIT = 7;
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

  /** Milliseconds per frame, back to back (`run`) or at display rate (`play`), and of the baseline after each frame. */
  const measure = async (how: 'run' | 'play', part: string): Promise<{ frame: Timing; baseline: Timing }> => {
    const frames: number[] = [];
    const baselines: number[] = [];
    for (let run = -2; run < RUNS; run++) {
      // Drain the GPU first: waiting for it busy-polls, which would count as CPU time.
      await page.evaluate('square.waitForGpu()');
      const start = await threadTime();
      const baseline = (await page.evaluate(`square.${how}('${part}', ${FRAMES})`)) as number;
      if (run < 0) continue;
      frames.push(((await threadTime()) - start - baseline) / FRAMES);
      baselines.push(baseline / FRAMES);
    }
    return { frame: summary(frames), baseline: summary(baselines) };
  };

  await page.evaluate("import('/testing/bench/crowdedSquare.ts')");
  const alone = await measure('run', 'frame');
  await page.evaluate(`square.addCrowd(${CHARACTER_COUNT})`);
  const { frame, baseline } = await measure('run', 'frame');
  compare(`a frame with ${CHARACTER_COUNT} characters`, frame, ARITHMETIC, baseline, LIMIT);
  for (const part of ['simulation', 'presentation', 'drawing']) {
    report(`  ${part}`, (await measure('run', part)).frame.median, 'ms');
  }
  report('  draw calls', (await page.evaluate('square.calls()')) as number, '');
  const played = await measure('play', 'frame');
  const timers = await measure('play', 'nothing');
  const cold = played.frame.median - timers.frame.median;
  report('  at display rate, with cold caches', cold, 'ms');
  report('    ratio', cold / played.baseline.median, '×', LIMIT);
  report('a frame with only the player', alone.frame.median, 'ms');
} finally {
  await close();
}
