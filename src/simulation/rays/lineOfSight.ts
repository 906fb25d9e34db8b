import { V } from '#core/vector.ts';
import type { MapRays } from './mapRays.ts';

/** Metres before the end: what is looked at may stand against a wall, and on the ground. */
const SHORT_OF = { walls: 0.4, ground: 0.5 };
/** Metres from the eye in which the ground hides nothing. */
const CLOSE = 2;

const direction = new V();

/** Whether nothing fixed stands between two points. People, vehicles, boats and water never hide anything. */
export function lineOfSight(rays: MapRays, from: V, to: V): boolean {
  direction.subVectors(to, from);
  const distance = direction.length();
  if (distance > 0) direction.divideScalar(distance);
  return (
    rays.first(from, direction, distance - SHORT_OF.walls) === undefined &&
    rays.under(from, direction, CLOSE, distance - SHORT_OF.ground) === Infinity
  );
}
