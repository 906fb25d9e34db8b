// Characters walking through the city, compared with the cost of their map queries alone.
import { mulberry32 } from '#core/random.ts';
import { builtCity } from '#testing/bench/city.ts';
import { compare, report, time } from '#testing/bench/measure.ts';
import type { Character } from './character.ts';
import { WalkingWorld } from './testing/walkingWorld.ts';

const STEP = 1 / 60;
const SECONDS = 10;
const STEPS = SECONDS / STEP;

const world = new WalkingWorld(await builtCity());
world.waveHeight = () => 0;
const random = mulberry32(3);
const actors = world.map.interest.slice(0, 200).map(({ x, y, z }) => world.character(x, z, y));

/** Walks the characters, turning those that are blocked. */
const walk = (walkers: readonly Character[]) => () => {
  for (let step = 0; step < STEPS; step++) {
    for (const actor of walkers) {
      if (!actor.moving || step % 120 === 0) actor.yaw = random() * 6;
      actor.input.moveY = 1;
      actor.update(STEP);
      actor.updateHitbox();
    }
  }
};
const queryMap = (walkers: readonly Character[]) => () => {
  for (let step = 0; step < STEPS; step++) {
    for (const { pos } of walkers) {
      for (let n = 0; n < 4; n++) world.groundHeight(pos.x, pos.z, pos.y);
      world.pushOut(pos);
    }
  }
};

const one = actors.slice(0, 1);
for (const [name, walkers, limit] of [
  ['one character', one, 0.05],
  [`${actors.length} characters`, actors, 4],
] as const) {
  const walking = time(walk(walkers), { warmUp: 20 });
  report(`${name}, per step`, walking.median / STEPS, 'ms', limit);
  compare(`  ${SECONDS} seconds`, walking, 'their map queries', time(queryMap(walkers)));
}

if (global.gc) {
  const run = walk(one);
  global.gc();
  const before = process.memoryUsage().heapUsed;
  for (let n = 0; n < 10; n++) run();
  report('one character, per step', (process.memoryUsage().heapUsed - before) / STEPS / 10, 'bytes');
}
const walking = actors.filter(({ state }) => state === 'ground').length;
console.log(`  (${walking} of ${actors.length} still walk)`);
