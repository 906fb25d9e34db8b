// Routes on many random map documents, walked by a real character. `SEEDS=200-299` chooses the documents.
import { resolve } from 'node:path';
import { newMap } from '#content/documents/newDocument.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { report } from '#testing/bench/measure.ts';
import { randomCourse, randomSpots } from '#testing/obstacleCourse.ts';
import { findRoute, walkRoute, walkTo } from '#testing/routeWalker.ts';
import { installContent } from '#testing/testContent.ts';
import { createFromDefinition } from '../createWorld.ts';
import { loadModes } from '../modes/modeCatalogue.ts';

const [firstSeed = 0, lastSeed = firstSeed] = (process.env.SEEDS ?? '0-24').split('-').map(Number);

const content = installContent({});
process.once('exit', content.remove);
readAssetsFrom(resolve(import.meta.dirname, '../../../dist'), [content.folder]);
await loadInstalledPackages(packagesOnDisk(content.folder), () => {});
await loadModes();

let [routes, failures] = [0, 0];
for (let seed = firstSeed; seed <= lastSeed; seed++) {
  const course = randomCourse(seed);
  const document = newMap({ size: 96 });
  document.compatibility = { apis: { world: 1, staticMeshes: 1 } };
  Object.assign(document.data, { objects: course.objects, ocean: false });
  const world = await createFromDefinition(documentMapDefinition(document), { seed });
  world.reset({ mode: content.mode });
  world.state = 'play';
  world.controllers = [];
  const { player } = world;
  if (!player) throw new Error('The mode gave the local participant no character');
  const walk = { world, player };
  const count = (problem: string | undefined): void => {
    routes++;
    if (!problem) return;
    failures++;
    console.log(`  map ${seed}: ${problem}`);
    player.pos.set(0, 0, 0);
  };
  const spots = randomSpots(course, world, seed);
  // Twice: the doors are open the second time.
  for (const goal of [...course.goals, ...course.goals.toReversed()]) count(walkTo(walk, goal));
  for (const spot of spots) {
    const route = findRoute(walk, spot);
    if (route) count(walkRoute(walk, route));
  }
  world.dispose();
}
report(`routes on ${lastSeed - firstSeed + 1} random maps`, routes, 'routes');
report('  not found or not walkable', failures, 'routes', 0);
