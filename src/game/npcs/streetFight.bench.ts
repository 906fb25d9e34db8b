// The worst case for NPCs: all of them fight over one crossing of the city, and the dead are replaced at once.
import { report, summary } from '#testing/bench/measure.ts';
import { OBJECT_READS, readObjects } from '#testing/bench/objectReads.ts';
import { startWar } from '#testing/bench/warRound.ts';
import { StreetFight } from './testing/streetFight.ts';

const STEPS_PER_SECOND = 60;
const WARM_UP_SECONDS = 10;
/** Steps between two runs of the baseline. */
const BASELINE_INTERVAL = 4;

const { world } = await startWar(1);

/** The limits are multiples of the baseline. Returns the median step in milliseconds. */
function measure(
  soldiers: number,
  civilians: number,
  seconds: number,
  limits?: { median: number; p99: number },
): number {
  world.reset({ mode: 'empty' });
  world.state = 'play';
  const fight = new StreetFight(world, soldiers, civilians);
  const steps: number[] = [];
  const baselines: number[] = [];
  for (let second = -WARM_UP_SECONDS; second < seconds; second++) {
    fight.reinforce();
    for (let n = 0; n < STEPS_PER_SECOND; n++) {
      const start = performance.now();
      world.simulate(1 / STEPS_PER_SECOND);
      const end = performance.now();
      if (second >= 0) steps.push(end - start);
      if (n % BASELINE_INTERVAL > 0) continue;
      readObjects();
      if (second >= 0) baselines.push(performance.now() - end);
    }
  }
  if (fight.deaths < soldiers / 4) throw new Error(`That was no fight: ${fight.deaths} soldiers fell`);
  const { median } = summary(steps);
  const p99 = steps.sort((a, b) => a - b)[Math.floor(steps.length * 0.99)] ?? 0;
  const baseline = summary(baselines).median;
  report(`${soldiers} soldiers and ${civilians} civilians, a step`, median, 'ms');
  report('  p99', p99, 'ms');
  report(`  baseline: ${OBJECT_READS}`, baseline, 'ms');
  report('  ratio', median / baseline, '×', limits?.median);
  report('  ratio of the p99', p99 / baseline, '×', limits?.p99);
  report('  soldiers killed', fight.deaths, '');
  return median;
}

const base = measure(64, 40, 15, { median: 7, p99: 18 });
// Few soldiers now fight, now walk, so their median needs longer to settle. The limit is more than 4, since the larger fight
// is also denser: each soldier has more enemies to look for and to shoot at.
report('four times the NPCs, relative', base / measure(16, 10, 90), '×', 7.5);
world.dispose();
