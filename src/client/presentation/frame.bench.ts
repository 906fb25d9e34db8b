// What a frame of the walking game costs the window's main thread: thirty people on the square of the city, at medium
// quality. The graphics card works elsewhere, and other programs work beside: what counts is the processor time of the
// thread itself, to which neither waiting nor interruptions add.
import { report, summary, type Timing } from '../../../tools/bench/measure.ts';
import { openSourcePage } from '../../../tools/setup/sourcePage.ts';

const PEOPLE = 30;
const LIMIT = 5;
const FRAMES = 20;
const RUNS = 21;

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

  /** Milliseconds a frame. */
  const measure = async (part: string): Promise<Timing> => {
    const times: number[] = [];
    for (let run = -3; run < RUNS; run++) {
      // Waiting for the card would count: the thread is busy meanwhile.
      await page.evaluate('square.settle()');
      const start = await threadTime();
      await page.evaluate(`square.run('${part}', ${FRAMES})`);
      if (run >= 0) times.push(((await threadTime()) - start) / FRAMES);
    }
    return summary(times);
  };

  await page.evaluate("import('/tools/bench/crowdedSquare.ts')");
  const alone = await measure('frame');
  await page.evaluate(`square.invite(${PEOPLE})`);
  const frame = await measure('frame');
  // Whoever works beside it takes the thread's caches, and lets it ask again and again whether the card is ready: the
  // fastest run was disturbed least.
  report(`a frame with ${PEOPLE} people`, frame.min, 'ms', LIMIT);
  report('  the middle one of all runs', frame.median, 'ms');
  for (const part of ['simulation', 'presentation', 'drawing']) {
    report(`  ${part}`, (await measure(part)).min, 'ms');
  }
  report('  draw calls', (await page.evaluate('square.calls()')) as number, '');
  report('a frame without anybody', alone.min, 'ms');
} finally {
  await close();
}
