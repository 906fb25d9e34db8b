// A whole simulation step in the city with two armies in a fight, and civilians.
import { report, summary } from './measure.ts';
import { startWar } from './warRound.ts';

const STEP_SECONDS = 1 / 60;
/** The armies have met by then. */
const WARM_UP_STEPS = 30 * 60;
const MEASURED_STEPS = 15 * 60;

async function stepTimes(soldiers: number, civilians: number): Promise<number[]> {
  const { world } = await startWar(1, { soldiers, civilians, points: 1000 });
  for (let n = 0; n < WARM_UP_STEPS; n++) world.simulate(STEP_SECONDS);
  const times = Array.from({ length: MEASURED_STEPS }, () => {
    const start = performance.now();
    world.simulate(STEP_SECONDS);
    return performance.now() - start;
  });
  world.dispose();
  return times.sort((a, b) => a - b);
}

const [many, few] = [await stepTimes(32, 40), await stepTimes(8, 10)];
report('a step with 64 soldiers and 40 civilians, median', summary(many).median, 'ms', 4);
report('  99th percentile', many[Math.floor(0.99 * many.length)] ?? 0, 'ms', 8);
report('  relative to a quarter of the NPCs', summary(many).median / summary(few).median, '×', 5);
