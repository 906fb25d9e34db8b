// Local obstacle avoidance: the navigation grid knows nothing of vehicles, so walkers round their corners by sight.
import { CHARACTER } from '#content/stock/character.ts';
import { flatDistance } from '#core/math.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { NavGrid } from '../../navigation/navGrid.ts';
import { hitBoxRect } from '../../vehicles/base/hitBoxes.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';

type Point = Pick<Vector3Like, 'x' | 'z'>;

/** All in metres. Vehicles count within these distances, measured to their origin along each axis. */
const NEAR = { horizontal: 8, vertical: 2 };
/** A little less than the gap at which a vehicle stops a walker, so that one who touches it is still outside. */
const HULL_MARGIN = CHARACTER.radius - 0.05;
const CORNER_MARGIN = 0.6;
const CORNER_ARRIVAL = 0.25;

/** Returns the point to head for on the way to `to`: itself, or a corner of a vehicle that stands in the way. */
export function avoidVehicles(
  vehicles: readonly Vehicle[],
  nav: NavGrid,
  from: Vector3Like,
  to: Point,
): Point {
  for (const vehicle of vehicles) {
    const { x, y, z } = vehicle.pos;
    const away = Math.max(Math.abs(x - from.x), Math.abs(z - from.z));
    if (away > NEAR.horizontal || Math.abs(y - from.y) > NEAR.vertical || vehicle.removed) continue;
    const hull = hullOf(vehicle);
    // A point inside is the vehicle itself, as for boarding.
    if (!hull || hull.contains(to.x, to.z) || !crosses(hull, from, to)) continue;
    return bestCorner(hull, nav, from, to) ?? to;
  }
  return to;
}

function hullOf({ pos, heading, def: { hitBoxes } }: Vehicle): OrientedRect | undefined {
  const [box] = hitBoxes;
  return box && hitBoxRect(box, pos, heading, HULL_MARGIN);
}

/** Whether a segment overlaps the rectangle, by the separating axis test. */
function crosses(hull: OrientedRect, from: Point, to: Point): boolean {
  const [a, b] = [hull.toLocal(from.x, from.z), hull.toLocal(to.x, to.z)];
  const [along, across] = [Math.abs(b.along - a.along), Math.abs(b.across - a.across)];
  return (
    Math.abs(a.along + b.along) < along + 2 * hull.halfLen &&
    Math.abs(a.across + b.across) < across + 2 * hull.halfWid &&
    Math.abs(a.along * b.across - a.across * b.along) < hull.halfLen * across + hull.halfWid * along
  );
}

/** The first corner of the shortest way around that is open ground. */
function bestCorner(hull: OrientedRect, nav: NavGrid, from: Vector3Like, to: Point): Point | undefined {
  const corners = [-1, 1]
    .flatMap((end) =>
      [-1, 1].map((side) =>
        hull.toWorld(end * (hull.halfLen + CORNER_MARGIN), side * (hull.halfWid + CORNER_MARGIN)),
      ),
    )
    .filter(({ x, z }) => nav.walkable(x, z, from.y));
  const leg = (a: Point, b: Point): number => (crosses(hull, a, b) ? Infinity : flatDistance(a, b));
  let [best, shortest]: [Point | undefined, number] = [undefined, Infinity];
  for (const corner of corners) {
    if (flatDistance(corner, from) < CORNER_ARRIVAL) continue;
    const length = leg(from, corner) + Math.min(...corners.map((last) => leg(corner, last) + leg(last, to)));
    if (length < shortest && nav.clear(from.x, from.z, corner.x, corner.z, from.y))
      [best, shortest] = [corner, length];
  }
  return best;
}
