import { V } from '#core/vector.ts';
import type { MapRays } from './mapRays.ts';

/** Metres ignored before the target, which may touch a wall or the ground. */
const TARGET_MARGIN = { walls: 0.4, ground: 0.5 };
/** Metres from the eye within which terrain doesn't occlude. */
const MIN_TERRAIN_DISTANCE = 2;

const direction = new V();

/**
 * Whether no static geometry or terrain lies between two points. Characters, vehicles, boats and water never occlude.
 */
export function lineOfSight(rays: MapRays, from: V, to: V): boolean {
  direction.subVectors(to, from);
  const distance = direction.length();
  if (distance > 0) direction.divideScalar(distance);
  return (
    rays.first(from, direction, distance - TARGET_MARGIN.walls) === undefined &&
    rays.under(from, direction, MIN_TERRAIN_DISTANCE, distance - TARGET_MARGIN.ground) === Infinity
  );
}
