// Times simulation steps in the full city, with all systems and props, for increasing numbers of walking characters.
import { V } from '#core/vector.ts';
import { builtCity } from '#testing/bench/city.ts';
import { report, summary } from '#testing/bench/measure.ts';
import { createOnMap } from '../createWorld.ts';
import { Wanderer } from './testing/wanderer.ts';

const STEP = 1 / 60;
const TOGETHER = 20;
const map = await builtCity();

const start = performance.now();
const world = await createOnMap(map);
report('a world on the built city', performance.now() - start, 'ms');
world.state = 'play';
world.physics?.spawnProps(map.def);

function pass(seconds: number): number[] {
  const steps: number[] = [];
  for (let n = 0; n < seconds / STEP; n++) {
    const before = performance.now();
    world.simulate(STEP);
    steps.push(performance.now() - before);
  }
  return steps;
}

function measure(name: string, limit: number): void {
  const steps = pass(20).sort((a, b) => a - b);
  report(`${name}, a step`, summary(steps).median, 'ms', limit);
  report('  p95', steps[Math.floor(steps.length * 0.95)] ?? 0, 'ms');
}

/** Adds wanderers, which request a new path on arrival. Pathfinding has its own time budget. */
function inhabit(count: number): void {
  for (let n = world.characters.length; n < count; n++) {
    const character = world.addCharacter({ team: 'neutral', shirt: 0xffffff });
    character.placeOnGround(map.interest[(n * 2) % map.interest.length] ?? new V());
    world.controllers = [...world.controllers, new Wanderer(world, character, n)];
  }
  do pass(1);
  while (world.paths.pending > 0);
}

// Let the props settle first.
pass(20);
measure('no characters', 1);
inhabit(1);
measure('one walking character', 1);
// Allocation while walking, without pathfinding. A garbage collection shrinks the heap, so take the median of many
// short samples, which is one without a collection.
world.controllers = [];
for (const character of world.characters) character.input = { ...character.input, moveY: 1 };
pass(20);
const garbage = Array.from({ length: 200 }, () => {
  const before = process.memoryUsage().heapUsed;
  for (let n = 0; n < TOGETHER; n++) world.simulate(STEP);
  return (process.memoryUsage().heapUsed - before) / TOGETHER;
});
report('  garbage', summary(garbage).median, 'bytes a step');
inhabit(200);
measure('200 walking characters', 4);
