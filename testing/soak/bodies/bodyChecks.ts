// What is wrong with the way a body moved. These ask the map's rays and never the movement code's own queries.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Check } from './fault.ts';
import type { Frame } from './frame.ts';

/** Metres above the feet of the lowest probe, and between probes. */
const LOWEST_PROBE = 0.15;
const PROBE_SPACING = 0.3;
/** Metres beyond what the fastest sprint covers that a body may move in a step. */
const MAX_LEAP = 0.12;
/** Metres that landing may lift the feet. */
const MAX_LANDING_LIFT = 0.3;
/** m/s. */
const TOP_SPEED = CHARACTER.walkSpeed * CHARACTER.sprintMultiplier;
/** Metres: a smaller movement to and fro is not seen. */
const MIN_SHAKE = 0.01;
/** Reversals within as many steps. */
const SHAKES = 6;
const SHAKE_STEPS = 12;

const direction = new V();
const probe = new V();

const isOnFoot = ({ state }: Frame): boolean => state === 'ground' || state === 'air';

/** Metres from one point at which something solid is in the way to another; undefined if the way is free. */
export function obstacleBetween(world: World, from: V, to: V): number | undefined {
  direction.copy(to).sub(from);
  const range = direction.length();
  return range < 1e-6 ? undefined : world.rayStatic(from, direction.divideScalar(range), range)?.t;
}

const target = new V();

export const passesThrough: Check = (frames, world) => {
  const [before, now] = frames.slice(-2);
  if (!before || !now || !isOnFoot(before) || !isOnFoot(now)) return undefined;
  const feet = Math.max(before.pos.y, now.pos.y);
  const height = Math.min(before.height, now.height);
  for (let up = LOWEST_PROBE; up < height; up += PROBE_SPACING) {
    const t = obstacleBetween(
      world,
      probe.copy(before.pos).setY(feet + up),
      target.copy(now.pos).setY(feet + up),
    );
    if (t)
      return {
        kind: 'passes into something solid',
        size: Math.hypot(now.pos.x - before.pos.x, now.pos.z - before.pos.z),
        unit: 'm',
      };
  }
  return undefined;
};

export const leaps: Check = (frames) => {
  const [before, now] = frames.slice(-2);
  if (!before || !now || !isOnFoot(before) || !isOnFoot(now)) return undefined;
  const excess = Math.hypot(now.pos.x - before.pos.x, now.pos.z - before.pos.z) - TOP_SPEED * now.dt;
  return excess > MAX_LEAP ? { kind: 'leaps sideways', size: excess, unit: 'm' } : undefined;
};

export const isLifted: Check = (frames) => {
  const [before, now] = frames.slice(-2);
  if (before?.state !== 'air' || now?.state !== 'ground') return undefined;
  const lift = now.pos.y - before.pos.y;
  return lift > MAX_LANDING_LIFT ? { kind: 'is lifted on landing', size: lift, unit: 'm' } : undefined;
};

export const shakes: Check = (frames) => {
  const recent = frames.slice(-SHAKE_STEPS);
  const last = recent.at(-1);
  if (!last || recent.length < SHAKE_STEPS || recent.some(({ segment }) => segment !== last.segment))
    return undefined;
  if (last.segment.mouse[0] !== 0 || last.segment.jumps) return undefined;
  const size = reversal(recent.map(({ pos }) => pos));
  return size > MIN_SHAKE ? { kind: 'shakes', size, unit: 'm' } : undefined;
};

/** The mean distance of the movements to and fro; 0 if there are few. */
function reversal(points: readonly V[]): number {
  const moves = points.slice(1).map((point, n) => point.clone().sub(points[n] ?? point));
  const sizes = moves.slice(1).flatMap((move, n) => {
    const last = moves[n] ?? move;
    const size = Math.min(move.length(), last.length());
    return move.dot(last) < 0 && size > MIN_SHAKE ? [size] : [];
  });
  return sizes.length < SHAKES ? 0 : sizes.reduce((sum, size) => sum + size, 0) / sizes.length;
}
