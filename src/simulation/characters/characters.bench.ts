// People who walk through the whole city, beside what the ground under their feet costs by itself.
import { mulberry32 } from '#core/random.ts';
import { builtCity } from '../../../tools/bench/city.ts';
import { report, time } from '../../../tools/bench/measure.ts';
import { WalkingWorld } from './testing/walkingWorld.ts';

const STEP = 1 / 60;
const STEPS = 600;

const world = new WalkingWorld(await builtCity());
world.waveHeight = () => 0;
const random = mulberry32(3);
const people = world.map.interest.slice(0, 200).map(({ x, y, z }) => {
  const person = world.person(x, z, y);
  person.yaw = random() * 6;
  person.input.moveY = 1;
  return person;
});

function walk(count: number): () => void {
  return () => {
    for (let step = 0; step < STEPS; step++) {
      for (let n = 0; n < count; n++) {
        const person = people[n];
        if (!person) continue;
        if (step % 60 === 0) person.yaw += random();
        person.update(STEP);
        person.updateHitbox();
      }
    }
  };
}

report('one person who walks, a step', time(walk(1)).median / STEPS, 'ms', 0.05);
report(`${people.length} people who walk, a step`, time(walk(people.length)).median / STEPS, 'ms', 4);

if (global.gc) {
  const alone = walk(1);
  alone();
  global.gc();
  const before = process.memoryUsage().heapUsed;
  for (let n = 0; n < 10; n++) alone();
  report(
    '  allocated by one of them, a step',
    (process.memoryUsage().heapUsed - before) / STEPS / 10,
    'bytes',
  );
}
const states = new Map<string, number>();
for (const { state } of people) states.set(state, (states.get(state) ?? 0) + 1);
console.log(
  states,
  world.problems,
  people.slice(0, 5).map((p) => p.pos.toArray()),
);
