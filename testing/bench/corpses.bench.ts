// A step with 16 moving corpses, compared with the bare engine on the same bodies.
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { loadEngine } from '#simulation/physics/engine.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { STEP, stepEngine } from '#simulation/physics/physicsStep.ts';
import { builtCity } from './city.ts';
import { compare, report, summary } from './measure.ts';

const CORPSES = 16;
const STEPS = 600;
const STEPS_BETWEEN_PUSHES = 20;
const LIMIT = 1.3;

const map = await builtCity();
const engine = await loadEngine();

function withCorpses() {
  const world = new SmallWorld(map);
  const physics = new Physics(engine, world);
  world.physics = physics;
  for (let n = 0; n < CORPSES; n++) {
    const { x, y, z } = map.interest[n * 5] ?? new V();
    world.character(x, z, y).die();
  }
  return { world, physics };
}

const [ours, bare] = [withCorpses(), withCorpses()];
const times = { ours: [] as number[], bare: [] as number[] };
let fewestMoving = CORPSES;
for (let step = 0; step < STEPS; step++) {
  if (step % STEPS_BETWEEN_PUSHES === 0) {
    const direction = new V(Math.sin(step), 1, Math.cos(step));
    for (const { world } of [ours, bare])
      for (const { body } of world.corpses.all()) body?.push(direction, 35);
  }
  const start = performance.now();
  ours.world.simulate(STEP);
  const middle = performance.now();
  stepEngine(bare.physics.rw, bare.physics.contactEvents);
  times.ours.push(middle - start);
  times.bare.push(performance.now() - middle);
  fewestMoving = Math.min(
    fewestMoving,
    ours.world.corpses.all().filter(({ body }) => body && !body.sleeping).length,
  );
}
report('fewest corpses moving at once', fewestMoving, '');
compare(
  `a world step with ${CORPSES} moving corpses`,
  summary(times.ours),
  'the engine alone',
  summary(times.bare),
  LIMIT,
);
