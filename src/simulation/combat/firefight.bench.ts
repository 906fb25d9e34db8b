// Times whole simulation steps in the city while 64 characters fire automatic guns at each other.
import { createOnMap } from '#game/createWorld.ts';
import { builtCity } from '#testing/bench/city.ts';
import { report, summary } from '#testing/bench/measure.ts';
import { Brawler } from './testing/brawler.ts';

const FIGHTERS = 64;
const STEP_SECONDS = 1 / 60;
const STEPS = 1800;

const map = await builtCity();
const world = await createOnMap(map, { seed: 1 });
world.state = 'play';
// Regeneration would cap the fighters' health.
world.mode = { regenAbove: Infinity };
world.physics?.spawnProps(map.def);

const start = map.startSpot() ?? map.center;
const distance = ({ x, z }: typeof map.center): number => Math.hypot(x - start.x, z - start.z);
const spots = map.interest.toSorted((a, b) => distance(a) - distance(b)).slice(0, FIGHTERS);
world.controllers = spots.map((spot, n) => {
  const character = world.addCharacter({ team: `team${n}`, shirt: 0xffffff });
  character.placeOnGround(spot);
  // Every fighter must last the whole benchmark.
  character.health = 1e9;
  return new Brawler(character, n % 2 === 0 ? 'smg' : 'lmg', n);
});

const run = (): number[] =>
  Array.from({ length: STEPS }, () => {
    const before = performance.now();
    world.simulate(STEP_SECONDS);
    return performance.now() - before;
  });

run();
const counts = { shot: 0, hurt: 0 };
for (const name of ['shot', 'hurt'] as const) world.events.on(name, () => counts[name]++);
const steps = run();
if (!world.characters.every(({ alive }) => alive)) throw new Error('A fighter died, so not all were firing');
const mean = steps.reduce((sum, step) => sum + step) / STEPS;
report(
  `${FIGHTERS} characters who all fire, mean step (${counts.shot} shots, ${counts.hurt} hits)`,
  mean,
  'ms',
  1.5,
);
report('  median step', summary(steps).median, 'ms');
