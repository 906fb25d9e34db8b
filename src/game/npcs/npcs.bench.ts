// Times whole steps of the city while NPCs fight in it, with every system running.
import { resolve } from 'node:path';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { loadMaps } from '#simulation/map/mapCatalogue.ts';
import { report, summary } from '#testing/bench/measure.ts';
import { installContent } from '#testing/testContent.ts';
import { createWorld } from '../createWorld.ts';
import { loadModes } from '../modes/modeCatalogue.ts';
import { StreetFight } from './testing/streetFight.ts';

const STEPS_PER_SECOND = 60;
const WARM_UP_SECONDS = 15;
const MEASURED_SECONDS = 30;

// Packages must get the same classes as this file does.
const sdk = (name: string): string => `export * from '${new URL(`../../sdk/${name}.ts`, import.meta.url)}';`;
const content = installContent({
  files: {
    'package.json': '{"type":"module"}',
    'js/sdk/index.js': sdk('index'),
    'js/sdk/modes.js': sdk('modes'),
  },
});
process.on('exit', content.remove);
readAssetsFrom(resolve(import.meta.dirname, '../../../dist'), [content.folder]);
await loadInstalledPackages(packagesOnDisk(content.folder), () => {});
await loadMaps();
await loadModes();
const world = await createWorld('city', { seed: 1 });

/** Returns the median step. */
function measure(soldiers: number, civilians: number, limits?: { median: number; p99: number }): number {
  world.reset({ mode: content.mode });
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
report('four times the NPCs, relative', measure(256, 160) / base, '×', 5);
world.dispose();
