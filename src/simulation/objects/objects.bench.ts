// The idle cost per step of a world at the object limit, compared with only reading the bodies' poses.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import type { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import { report, time } from '#testing/bench/measure.ts';
import { ObjectTestWorld } from './testing/objectTestWorld.ts';

/**
 * The benchmark uses the test world, so the objects run on real physics bodies without a game
 * around them.
 */
const world = await ObjectTestWorld.create();
const { objects } = world;

/**
 * Odd numbers give dynamic things and even ones fixed, so the triggers, on multiples of eight, sit
 * on fixed ones.
 */
const thing = (n: number): AuthoredObject => ({
  label: 'Thing',
  size: [0.5, 0.5, 0.5],
  color: 0,
  physics: { mode: n % 2 ? 'dynamic' : 'fixed' },
  components: {
    switch: { initial: false },
    health: { maximum: 10 },
    timer: { duration: 5 },
    ...(n % 8 === 0 && { trigger: { radius: 2 } }),
  },
  behavior: {
    version: 1,
    rules: [
      {
        id: 'break',
        event: 'object.damaged',
        conditions: [{ type: 'healthBelow', value: 5 }],
        actions: [{ type: 'release', disableDamage: false }],
      },
    ],
  },
});
/**
 * Lays out 16 rows of 32, spaced wider than the things are, so that none touch: number 33 lands at
 * x = -13.1, z = -12.2.
 */
const handles = Array.from({ length: 512 }, (_, n) =>
  objects.create(thing(n), { position: [(n % 32) * 0.9 - 14, 0.25, Math.floor(n / 32) * 1.8 - 14] }),
);
// Links 1 to 10, 2 to 17 and so on. No thing is linked to itself, as 7n + 3 and n differ by an odd
// number.
for (let n = 0; n < 2048; n++) {
  const [from, to] = [handles[n % 512], handles[(n * 7 + 3) % 512]];
  if (from && to) objects.connect(from, to);
}
for (let n = 0; n < 32; n++) world.character(n, 40);
// Lets the dynamic things settle before anything is timed; the log line below shows how many
// sleep.
world.run(8);

const STEPS = 100;
/**
 * One timed run covers 100 steps, so the medians are divided by STEPS when reported.
 */
const steps = (step: () => void) =>
  time(
    () => {
      for (let n = 0; n < STEPS; n++) step();
    },
    { runs: 21, warmUp: 5 },
  );

const records = [...objects.records.values()];
console.log(
  `  512 objects, 2048 links, 32 characters; asleep: ${records.filter(({ body }) => body?.isSleeping()).length}`,
);
const peer = steps(() => {
  for (const { body, node } of records) {
    if (!body || !node) continue;
    node.position.copy(body.translation() as V);
    node.quaternion.copy(body.rotation() as Quaternion);
  }
});
const step = steps(() => {
  objects.update();
  objects.followBodies();
});
report('an idle step', step.median / STEPS, 'ms', 1);
report('  only copying where the bodies are to the scene', peer.median / STEPS, 'ms');
const character = world.character(0, 6);
const look = steps(() => objects.interaction(character));
report('interaction query', look.median / STEPS, 'ms');
