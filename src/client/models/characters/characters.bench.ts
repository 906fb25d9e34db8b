// Per-frame cost of thirty characters walking, crouching and aiming: animation and bone matrices.
import { ITEMS } from '#content/stock/items.ts';
import { Object3D, SkinnedMesh } from '#scene/three.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { compare, report, time } from '#testing/bench/measure.ts';
import type { BodySkeleton } from './animation/bodySkeleton.ts';
import { dress } from './figure/dress.ts';
import { traitsOf } from './figure/traits.ts';
import { makeCharacterModel } from './makeCharacterModel.ts';
import { RenderedCharacter, STEP } from './testing/animatedCharacter.ts';
import { loadStockCharacters, registerCopy } from './testing/stockCharacters.ts';

await loadStockCharacters();

const CHARACTER_COUNT = 30;
const FRAMES = 200;
const WARM = { runs: 101, warmUp: 300 };

const map = kitMap(() => {}, { size: 400 });
const scene = new Object3D();
const characters = Array.from({ length: CHARACTER_COUNT }, (_, n) => {
  const one = new RenderedCharacter(map, n, n);
  one.character.yaw = n;
  if (n % 3 === 0) {
    const def = ITEMS.ak;
    if (def) one.character.heldOverride = { id: 'ak', def, ammo: 1, count: 1 };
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

/** Animation time only, without the simulation steps. */
let animationMs = 0;
function frames(draw: boolean): void {
  for (let frame = 0; frame < FRAMES; frame++) {
    characters.forEach(({ world, character }, n) => {
      world.act(character, STEP, inputs[n % inputs.length], STEP);
    });
    const start = performance.now();
    if (draw) {
      for (const one of characters) {
        one.model.group.position.copy(one.character.pos);
        one.model.group.rotation.set(0, one.character.yaw + Math.PI, 0);
        one.model.updateWeaponPose?.(one.character);
        one.model.updateAnimation?.(STEP, one.character, one.world.time);
      }
    }
    animationMs += performance.now() - start;
  }
}
const perFrame = (draw: boolean): number => {
  animationMs = 0;
  frames(draw);
  return animationMs / FRAMES;
};

frames(true);
const runs = Array.from({ length: 7 }, () => perFrame(true)).sort((a, b) => a - b);
report(`${CHARACTER_COUNT} characters animated, per frame`, runs[3] ?? 0, 'ms', 1);

const bare = new Object3D().add(...Array.from({ length: nodes }, () => new Object3D()));
compare(
  'bone matrix update',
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
  for (const one of characters) one.model.updateAnimation?.(STEP, one.character, one.world.time);
}
report(
  'animation garbage per character and frame',
  (process.memoryUsage().heapUsed - before) / FRAMES / CHARACTER_COUNT,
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
// The same rebuild took between 1.7 and 3.1 ms on one virtual machine.
report('outfit rebuild', dressing.median, 'ms', 4);

const creating = time(() => makeCharacterModel(1, ['cap'], 'suit', ++variation).dispose?.(), {
  runs: 101,
  warmUp: 60,
});
report('stock character created and disposed', creating.median, 'ms', 6);

registerCopy('imported');
const imported = Array.from({ length: CHARACTER_COUNT }, (_, n) =>
  new RenderedCharacter(map, n, 0, 'imported').act(0.5, inputs[n % inputs.length]),
);
const posing = time(() => {
  for (const { model, character } of imported) model.updateAnimation?.(STEP, character, 0);
}, WARM);
report(`${CHARACTER_COUNT} imported characters animated, per frame`, posing.median, 'ms', 2);
