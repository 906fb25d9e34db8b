// Small documents that describe huge maps: the time and memory to create their worlds.
import { spawnSync } from 'node:child_process';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { expandTerrain, gridBounds } from '#content/documents/terrainGrid.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { report } from '#testing/bench/measure.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { createFromDefinition } from '../createWorld.ts';

const DOCUMENTS: Readonly<Record<string, (data: MapDocument['data']) => unknown>> = {
  '24 km of terrain': (data) => {
    Object.assign(data.terrain, { cell: 1500, origin: [-12_000, 0, -12_000] });
    data.bounds = gridBounds(data.terrain);
  },
  '8 km expanded to 254 km': (data) =>
    Object.assign(data, expandTerrain(data, { west: 240, east: 240, north: 240, south: 240 })),
  'ten blocks of 10 km': (data) => {
    const course = new Course();
    for (let n = 0; n < 10; n++) course.add('block', [0, n, 0], [10_000, 1, 10_000]);
    data.objects = course.objects;
  },
};

const name = process.argv[2] ?? '';
const change = DOCUMENTS[name];
if (change) {
  const document = newMap({ size: 8192 });
  change(document.data);
  const start = performance.now();
  const cpuStart = process.cpuUsage();
  const world = await createFromDefinition(documentMapDefinition(document));
  report(name, performance.now() - start, 'ms', 3000);
  const { user, system } = process.cpuUsage(cpuStart);
  report('  processor time', (user + system) / 1000, 'ms');
  report('  peak memory of the process', process.resourceUsage().maxRSS / 1024, 'MB', 500);
  world.dispose();
} else {
  // Each in a process of its own, for its peak memory.
  for (const each of Object.keys(DOCUMENTS)) {
    spawnSync(process.execPath, [...process.execArgv, import.meta.filename, each], { stdio: 'inherit' });
  }
}
