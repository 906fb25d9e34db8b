// Raycasts through the city, compared with the physics engine's against the same boxes. Ours also test model triangles
// and return the surface effect.
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { builtCity } from '#testing/bench/city.ts';
import { report } from '#testing/bench/measure.ts';
import { GROUPS } from '../physics/collisionGroups.ts';
import { loosePhysics } from '../physics/testing/looseWorld.ts';
import { lineOfSight } from './lineOfSight.ts';
import { MapRays } from './mapRays.ts';

const RAYS = 4000;
const RANGE = 200;
/** Rays per timed batch: short enough that few batches are interrupted. */
const TOGETHER = 50;
const RUNS = 40;

const map = await builtCity();
const { physics } = await loosePhysics(map);
const { R, rw } = physics;
const own = new MapRays(map);
const random = mulberry32(3);

/** From eye height all over the city, in random near-horizontal directions. */
const rays = Array.from({ length: RAYS }, () => {
  const { x, y, z } = map.interest[Math.floor(random() * map.interest.length)] ?? new V();
  const direction = new V(random() - 0.5, (random() - 0.5) * 0.15, random() - 0.5).normalize();
  return { origin: new V(x, y + 1.62, z), direction, end: direction.clone().multiplyScalar(60) };
});
for (const { origin, end } of rays) end.add(origin);

const casts = {
  'the engine': ({ origin, direction }) =>
    rw.castRay(new R.Ray(origin, direction), RANGE, true, undefined, GROUPS.static),
  'static raycast': ({ origin, direction }) => own.first(origin, direction, RANGE),
  'lines of sight over 60 m': ({ origin, end }) => lineOfSight(own, origin, end),
} satisfies Record<string, (ray: (typeof rays)[number]) => unknown>;

/**
 * The minimum milliseconds of each batch, since other processes can only slow it down. All batches run before any
 * repeats, so that none finds its boxes in the CPU cache.
 */
const best = new Map(
  Object.keys(casts).map((name) => [name, new Float64Array(RAYS / TOGETHER).fill(Infinity)]),
);
for (let run = 0; run < RUNS; run++) {
  for (const [name, cast] of Object.entries(casts)) {
    const parts = best.get(name) ?? new Float64Array();
    for (let part = 0; part < parts.length; part++) {
      const start = performance.now();
      for (let n = part * TOGETHER; n < (part + 1) * TOGETHER; n++) cast(rays[n] as (typeof rays)[number]);
      parts[part] = Math.min(parts[part] ?? Infinity, performance.now() - start);
    }
  }
}
/** Microseconds per ray. */
const times = new Map(
  Array.from(best, ([name, parts]) => [name, (parts.reduce((sum, took) => sum + took) * 1000) / RAYS]),
);
const engine = times.get('the engine') ?? 0;
for (const [name, took] of times) {
  report(`${name}, per second`, 1e6 / took, 'rays');
  if (took !== engine) report('  time per ray relative to the engine', took / engine, '×', 1.5);
}
