// Asks the map's rays what is solid, and never the movement code's own queries.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';

/** Metres. A shorter way has no direction. */
const MIN_DISTANCE = 1e-6;

const direction = new V();

/** Metres from one point at which something solid is in the way to another; undefined if the way is free. */
export function obstacleBetween(world: World, from: V, to: V): number | undefined {
  direction.copy(to).sub(from);
  const range = direction.length();
  if (range < MIN_DISTANCE) return undefined;
  direction.divideScalar(range);
  const under = world.rays.under(from, direction, 0, range);
  const hit = world.rayStatic(from, direction, range)?.t ?? Infinity;
  return Math.min(hit, under) < range ? Math.min(hit, under) : undefined;
}
