import { type Link, POINT_NAMES, type Points, relaxLinks } from '#simulation/corpses/body/skeleton.ts';
import { integrate } from '#simulation/corpses/body/verlet.ts';
import type { RagdollEnv } from '#simulation/corpses/ragdoll.ts';

interface PointBody {
  readonly env: RagdollEnv;
  readonly p: Points;
  readonly prev: Points;
  readonly sticks: readonly Link[];
}

/** The fractions of its velocity that a point keeps per step, and of gravity that acts on it. */
const AIR = { damping: 0.995, gravity: 1 };
const WATER = { damping: 0.9, gravity: 0.12 };
const RELAXATION_PASSES = 6;
/** Metres that a point stays above its floor. */
const RADIUS = { head: 0.2, other: 0.08 };
/** The fraction of its horizontal velocity that a point keeps at each contact with the floor. */
const FLOOR_SLIP = 0.6;

/** One fixed Verlet step. Returns the sum of the points' squared velocities, in metres per step. */
export function stepRagdoll({ env, p, prev, sticks }: PointBody): number {
  let motion = 0;
  for (const name of POINT_NAMES) {
    const point = p[name];
    const medium = env.water && point.y < env.water(point.x, point.z) ? WATER : AIR;
    motion += integrate(point, prev[name], medium.damping, env.gravity * medium.gravity);
  }
  for (let pass = 0; pass < RELAXATION_PASSES; pass++) {
    relaxLinks(p, sticks);
    for (const name of POINT_NAMES) {
      const point = p[name];
      env.bounds?.(point);
      const lowest = env.floor(point.x, point.z, point.y) + (name === 'head' ? RADIUS.head : RADIUS.other);
      if (point.y >= lowest) continue;
      const previous = prev[name];
      point.y = lowest;
      previous.x = point.x + (previous.x - point.x) * FLOOR_SLIP;
      previous.z = point.z + (previous.z - point.z) * FLOOR_SLIP;
    }
  }
  return motion;
}
