// Hitscan through the city with 200 characters, compared with the lower bound: one static raycast plus one slab test
// per character.
import { ITEMS } from '#content/stock/items.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { WalkingWorld } from '#simulation/characterEntity/testing/walkingWorld.ts';
import { PoseHistory } from '#simulation/lagCompensation/poseHistory.ts';
import { hitscan, type ShotWorld } from '#simulation/rays/hitscan.ts';
import { MapRays } from '#simulation/rays/mapRays.ts';
import { builtCity } from '#testing/bench/city.ts';
import { compare, report, summary, time } from '#testing/bench/measure.ts';
import { strike } from './strike.ts';

const SHOTS = 2000;
const { rifle } = ITEMS;

const town = new WalkingWorld(await builtCity());
const actors = town.map.interest.slice(0, 200).map(({ x, y, z }) => {
  const actor = town.character(x, z, y);
  // Targets must survive the whole benchmark.
  actor.health = Infinity;
  return actor;
});
const rays = new MapRays(town.map);
const world: ShotWorld<Character> = {
  characters: actors,
  vehicles: [],
  boats: [],
  objects: { handles: new WeakMap(), moving: [] },
  corpses: { ray: () => undefined },
  waveHeight: () => 0,
};

const random = mulberry32(7);
/** Half are aimed at a character, half are random. */
const shots = Array.from({ length: SHOTS }, (_, n) => {
  const shooter = actors[n % actors.length] as Character;
  const target = actors[Math.floor(random() * actors.length)] as Character;
  const origin = shooter.eyeWorld(new V());
  const direction = new V(random() - 0.5, (random() - 0.5) * 0.1, random() - 0.5);
  if (n % 2 === 0 && target !== shooter)
    direction
      .copy(target.pos)
      .setY(target.pos.y + 1.3)
      .sub(origin);
  return { shooter, origin, direction: direction.normalize() };
});

/** The distance to the nearest character AABB along a ray. */
function bareBoxes({ x, y, z }: V, direction: V, range: number): number {
  let nearest = range;
  for (const { pos, radius, hitTop } of actors) {
    let enter = 0;
    let leave = nearest;
    const lowX = (pos.x - radius - x) / direction.x;
    const highX = (pos.x + radius - x) / direction.x;
    enter = Math.max(enter, Math.min(lowX, highX));
    leave = Math.min(leave, Math.max(lowX, highX));
    const lowZ = (pos.z - radius - z) / direction.z;
    const highZ = (pos.z + radius - z) / direction.z;
    enter = Math.max(enter, Math.min(lowZ, highZ));
    leave = Math.min(leave, Math.max(lowZ, highZ));
    const lowY = (pos.y - y) / direction.y;
    const highY = (hitTop - y) / direction.y;
    enter = Math.max(enter, Math.min(lowY, highY));
    leave = Math.min(leave, Math.max(lowY, highY));
    if (enter > 0 && enter <= leave) nearest = enter;
  }
  return nearest;
}

let hits = 0;
const fly = time(() => {
  hits = 0;
  for (const { shooter, origin, direction } of shots) {
    if (hitscan(world, rays, origin, direction, rifle.range, shooter).character) hits++;
  }
});
const bare = time(() => {
  for (const { origin, direction } of shots) {
    bareBoxes(origin, direction, rays.first(origin, direction, rifle.range)?.t ?? rifle.range);
  }
});
report(
  `shots per second among ${actors.length} characters (${hits} of ${SHOTS} hit one)`,
  SHOTS / (fly.median / 1000),
  '',
);
compare(`  ${SHOTS} shots`, fly, 'one raycast plus character AABBs', bare, 1.5);

const withDamage = time(() => {
  for (const { shooter, origin, direction } of shots) {
    strike(shooter, rifle, hitscan(world, rays, origin, direction, rifle.range, shooter) as never, direction);
  }
});
compare('  the same shots with damage applied', withDamage, 'the shots alone', fly);

const history = new PoseHistory(20, 0.4);
const recorded = { time: 0, ...world, vehicles: [], boats: [] };
const recording = time(() => {
  for (let n = 0; n < 100; n++) {
    recorded.time += 1 / 20;
    history.record(recorded);
  }
});
report('recording the poses for one snapshot', recording.median * 10, 'µs');
const rewound = time(() => {
  for (const { shooter, origin, direction } of shots) {
    const seen = history.seenAt(recorded.time - 0.21, shooter);
    hitscan(world, rays, origin, direction, rifle.range, shooter, seen);
  }
});
compare('  the same shots by remote players', rewound, 'the shots alone', fly);

if (global.gc) {
  const misses = actors.flatMap((shooter) =>
    Array.from({ length: 20 }, () => {
      const direction = new V(random() - 0.5, random() * 0.3, random() - 0.5).normalize();
      return { shooter, origin: shooter.eyeWorld(new V()), direction };
    }),
  );
  const hitsNothing = ({ shooter, origin, direction }: (typeof misses)[number]): boolean =>
    hitscan(world, rays, origin, direction, rifle.range, shooter).effect === undefined;
  const missed = misses.filter(hitsNothing).slice(0, 500);
  const run = (): void => missed.forEach(hitsNothing);
  for (let n = 0; n < 200; n++) run();
  const left = Array.from({ length: 9 }, () => {
    global.gc?.();
    // Garbage collection also discards compiled code, so warm up again.
    run();
    const before = process.memoryUsage().heapUsed;
    run();
    return process.memoryUsage().heapUsed - before;
  });
  report('a miss, including its result object', summary(left).median / missed.length, 'bytes');
}
