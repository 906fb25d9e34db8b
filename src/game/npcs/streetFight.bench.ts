// The worst case for NPCs: all of them fight over one crossing of the city, and the dead are replaced at once.
import { report, summary } from '#testing/bench/measure.ts';
import { startWar } from '#testing/bench/warRound.ts';
import { StreetFight } from './testing/streetFight.ts';

const STEPS_PER_SECOND = 60;
const WARM_UP_SECONDS = 10;
const MEASURED_SECONDS = 15;

const { world } = await startWar(1);

/** Returns the median step. */
function measure(soldiers: number, civilians: number, limits?: { median: number; p99: number }): number {
  world.reset({ mode: 'empty' });
  world.state = 'play';
  const fight = new StreetFight(world, soldiers, civilians);
  const steps: number[] = [];
  for (let second = -WARM_UP_SECONDS; second < MEASURED_SECONDS; second++) {
    fight.reinforce();
    for (let n = 0; n < STEPS_PER_SECOND; n++) {
      const start = performance.now();
      world.simulate(1 / STEPS_PER_SECOND);
      if (second >= 0) steps.push(performance.now() - start);
    }
  }
  if (fight.deaths < soldiers / 4) throw new Error(`That was no fight: ${fight.deaths} soldiers fell`);
  const { median } = summary(steps);
  const p99 = steps.sort((a, b) => a - b)[Math.floor(steps.length * 0.99)] ?? 0;
  report(`${soldiers} soldiers and ${civilians} civilians, a step`, median, 'ms', limits?.median);
  report('  p99', p99, 'ms', limits?.p99);
  report('  soldiers killed', fight.deaths, '');
  return median;
}

const base = measure(64, 40, { median: 4, p99: 8 });
// More than 4, since the larger fight is also denser: each soldier has more enemies to look for and to shoot at.
report('four times the NPCs, relative', base / measure(16, 10), '×', 6.5);
world.dispose();
