// A physics step with props in the city, compared with the bare engine on the same bodies.
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { InstancedMesh } from '#scene/three.ts';
import { builtCity } from '#testing/bench/city.ts';
import { report, summary } from '#testing/bench/measure.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type { Physics } from './physics.ts';
import { stepEngine } from './physicsStep.ts';
import { loosePhysics } from './testing/looseWorld.ts';

const PROPS = 400;
const LIMIT = 1.3;
const KINDS = ['crate', 'barrel', 'bin', 'tire', 'pallet', 'cone', 'trashBag'];

const map = await builtCity();

/** Drops 400 props in heaps of ten around points of interest, with instanced meshes as in the client. */
async function withProps(city: BuiltMap): Promise<Physics> {
  const start = performance.now();
  const { world, physics } = await loosePhysics(city);
  report('building the city colliders', performance.now() - start, 'ms');
  world.presentation.propMesh = (_type, _def, limit) => {
    const mesh = new InstancedMesh(undefined, undefined, limit);
    mesh.count = 0;
    return mesh;
  };
  const random = mulberry32(5);
  for (let n = 0; n < PROPS; n++) {
    const { x, y, z } = city.interest[Math.floor(n / 10) * 7] ?? new V();
    const place = new V(x + random() * 2, y + 1 + (n % 10), z + random() * 2);
    physics.addProp(KINDS[n % KINDS.length] ?? '', place, random() * 6);
  }
  return physics;
}

const physics = await withProps(map);
const { rw, contactEvents } = physics;
const runs = {
  ours: () => physics.update(1 / 60),
  'the engine alone': () => rw.step(contactEvents),
  'the engine alone, without the soft body scan': () => stepEngine(rw, contactEvents),
};

const awake = (): number => physics.props.filter(({ body }) => !body.isSleeping()).length;

/** The runs take turns in one world: in worlds of their own, other bodies would be awake after a while. */
function measure(phase: string, rounds = 30): void {
  const before = awake();
  const times = Object.entries(runs).map(([name, run]) => ({ name, run, took: [] as number[] }));
  for (let round = 0; round < rounds; round++) {
    for (let turn = 0; turn < times.length; turn++) {
      const entry = times[(round + turn) % times.length];
      if (!entry) continue;
      const start = performance.now();
      entry.run();
      entry.took.push(performance.now() - start);
    }
  }
  console.log(`  ${phase}: ${before} props awake at first, then ${awake()}`);
  const [own = 0, ...peers] = times.map(({ name, took }) => {
    const { median } = summary(took);
    report(`    a step: ${name}`, median, 'ms');
    return median;
  });
  const [alone = 0, least = 0] = peers;
  report('      ours against the engine alone', own / alone, '×', LIMIT);
  report('      ours against the bare pipeline step', own / least, '×');
}

function letPass(seconds: number): void {
  for (let step = 0; step < seconds * 60; step++) physics.update(1 / 60);
}

measure('falling');
letPass(1);
measure('tumbling');
letPass(30);
measure('at rest', 600);
