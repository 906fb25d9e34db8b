// What people cost a frame: thirty of them walking, crouching and aiming, moved and with their bones made ready.
import { ITEMS } from '#content/stock/items.ts';
import { Object3D, SkinnedMesh } from '#scene/three.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { compare, report, time } from '#testing/bench/measure.ts';
import { dress } from './figure/dress.ts';
import { traitsOf } from './figure/traits.ts';
import type { BodySkeleton } from './motion/bodySkeleton.ts';
import { DrawnPerson, STEP } from './testing/drawnPerson.ts';

const PEOPLE = 30;
const FRAMES = 200;
const WARM = { runs: 101, warmUp: 300 };

const map = kitMap(() => {}, { size: 400 });
const scene = new Object3D();
const people = Array.from({ length: PEOPLE }, (_, n) => {
  const one = new DrawnPerson(map, n, n);
  one.person.yaw = n;
  if (n % 3 === 0) {
    const def = ITEMS.ak;
    if (def) one.person.heldOverride = { id: 'ak', def, ammo: 1, count: 1 };
    one.model.setHeld('ak', [], def);
  }
  scene.add(one.model.group);
  return one;
});
const inputs = [{}, { moveY: 1 }, { moveY: 0.4 }, { moveY: 1, crouch: true }, { moveY: 1, sprint: true }];

const skeletons = new Set<BodySkeleton>();
let nodes = 0;
scene.traverse((node) => {
  nodes++;
  if (node instanceof SkinnedMesh) skeletons.add(node.skeleton as BodySkeleton);
});

/** Only the drawn part: the steps of the simulation are taken before. */
let drawn = 0;
function frames(draw: boolean): void {
  for (let frame = 0; frame < FRAMES; frame++) {
    people.forEach(({ world, person }, n) => {
      world.act(person, STEP, inputs[n % inputs.length], STEP);
    });
    const start = performance.now();
    if (draw) {
      for (const one of people) {
        one.model.group.position.copy(one.person.pos);
        one.model.group.rotation.set(0, one.person.yaw + Math.PI, 0);
        one.model.updateWeaponPose?.(one.person);
        one.model.updateAnimation?.(STEP, one.person, one.world.time);
      }
    }
    drawn += performance.now() - start;
  }
}
const perFrame = (draw: boolean): number => {
  drawn = 0;
  frames(draw);
  return drawn / FRAMES;
};

frames(true);
const runs = Array.from({ length: 7 }, () => perFrame(true)).sort((a, b) => a - b);
report(`${PEOPLE} people move, a frame`, runs[3] ?? 0, 'ms', 1);

const bare = new Object3D().add(...Array.from({ length: nodes }, () => new Object3D()));
compare(
  'their bones, made ready for drawing',
  time(() => {
    scene.updateMatrixWorld(true);
    for (const skeleton of skeletons) {
      skeleton.hasMoved = true;
      skeleton.update();
    }
  }, WARM),
  `${nodes} bare nodes`,
  time(() => bare.updateMatrixWorld(true), WARM),
  3,
);

const { gc } = globalThis as { gc?: () => void };
gc?.();
const before = process.memoryUsage().heapUsed;
for (let n = 0; n < FRAMES; n++) {
  for (const one of people) one.model.updateAnimation?.(STEP, one.person, one.world.time);
}
report(
  'memory that moving them leaves behind, a person and frame',
  (process.memoryUsage().heapUsed - before) / FRAMES / PEOPLE,
  'bytes',
);

let variation = 0;
const dressing = time(
  () => {
    dress(
      { shirt: 1, sleeves: 1, jacket: 2, pants: 3, shoes: 4, pieces: [{ name: 'jacket' }, { name: 'cap' }] },
      traitsOf('', ++variation),
    );
  },
  { runs: 101, warmUp: 60 },
);
report('somebody changes clothes', dressing.median, 'ms', 3);
