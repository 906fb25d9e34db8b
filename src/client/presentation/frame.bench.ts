// What a frame of the walking game costs the window's main thread: a player with thirty people around on the square of
// the city, at medium quality. The graphics card works elsewhere, and other programs work beside: what counts is the
// processor time of the thread itself, to which neither waiting nor interruptions add.
import { report, summary, type Timing } from '#testing/bench/measure.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

const PEOPLE = 30;
const LIMIT = 5;
const FRAMES = 20;
const RUNS = 31;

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

  /** Milliseconds a frame, one `run` after the other or as they `play`. */
  const measure = async (how: 'run' | 'play', part: string): Promise<Timing> => {
    const times: number[] = [];
    for (let run = -3; run < RUNS; run++) {
      // Whoever waits for the card asks it again and again, and that would count.
      await page.evaluate('square.settle()');
      const start = await threadTime();
      await page.evaluate(`square.${how}('${part}', ${FRAMES})`);
      if (run >= 0) times.push(((await threadTime()) - start) / FRAMES);
    }
    return summary(times);
  };

  await page.evaluate("import('/testing/bench/crowdedSquare.ts')");
  const alone = await measure('run', 'frame');
  await page.evaluate(`square.invite(${PEOPLE})`);
  // Neighbours slow even a thread's own work down: the fastest of many runs was disturbed least.
  const frame = await measure('run', 'frame');
  report(`a frame with ${PEOPLE} people`, frame.min, 'ms', LIMIT);
  report('  the middle one of all runs', frame.median, 'ms');
  for (const part of ['simulation', 'presentation', 'drawing']) {
    report(`  ${part}`, (await measure('run', part)).min, 'ms');
  }
  report('  draw calls', (await page.evaluate('square.calls()')) as number, '');
  const played = await measure('play', 'frame');
  const timers = await measure('play', 'nothing');
  report('  at the pace of a screen, with cold caches', played.min - timers.min, 'ms', LIMIT);
  report('    the middle one of all runs', played.median - timers.median, 'ms');
  report('a frame without anybody else', alone.min, 'ms');
} finally {
  await close();
}
