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

/** Metres. People who lie or lean keep their eyes 0.15 m from a wall, which the margin would ignore. */
const EYE_MARGIN = 0.1;

const beyond = new V();

/** Whether eyes at one point see the eyes at another, which may be right behind a thin wall. */
export function seesEyes(world: { lineOfSight(from: V, to: V): boolean }, from: V, eyes: V): boolean {
  const past = beyond.subVectors(eyes, from).setLength(TARGET_MARGIN.walls - EYE_MARGIN);
  return world.lineOfSight(from, past.add(eyes));
}
