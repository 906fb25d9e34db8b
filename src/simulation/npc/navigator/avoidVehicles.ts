// Local obstacle avoidance: the navigation grid knows nothing of vehicles, so walkers round their corners by sight.
import { CHARACTER } from '#content/stock/character.ts';
import { flatDistance } from '#core/math.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { NavGrid } from '../../navigation/navGrid.ts';
import { bottomOf, footprintOf } from '../../vehicles/base/hitBoxes.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';

type Point = Pick<Vector3Like, 'x' | 'z'>;

/** All in metres. Vehicles count within these distances, measured to the bottom below their origin along each axis. */
const NEAR = { horizontal: 8, vertical: 2 };
/** A little less than the gap at which a vehicle stops a walker, so that one who touches it is still outside. */
const HULL_MARGIN = CHARACTER.radius - 0.05;
const CORNER_MARGIN = 0.6;
const CORNER_ARRIVAL = 0.25;
/** Vehicles that are rounded together, and the metres along each axis within which they are looked for. */
const GROUP = { max: 4, reach: 24 };

/** Returns the point to head for on the way to `to`: itself, or a corner of a vehicle that stands in the way. */
export function avoidVehicles(
  vehicles: readonly Vehicle[],
  nav: NavGrid,
  from: Vector3Like,
  to: Point,
): Point {
  for (const vehicle of vehicles) {
    if (!isNear(vehicle, from, NEAR.horizontal)) continue;
    const hull = hullOf(vehicle);
    // A point inside is the vehicle itself, as for boarding.
    if (!hull || hull.contains(to.x, to.z) || !crosses(hull, from, to)) continue;
    const group = groupAround(hull, vehicles, from, to);
    return bestCorner(group, nav, from, to) ?? bestCorner([hull], nav, from, to) ?? to;
  }
  return to;
}

/** Outlining a vehicle costs far more than this test, which rejects nearly all of them. */
const isNear = (vehicle: Vehicle, from: Vector3Like, reach: number): boolean =>
  !vehicle.removed &&
  Math.abs(vehicle.pos.x - from.x) <= reach &&
  Math.abs(vehicle.pos.z - from.z) <= reach &&
  Math.abs(bottomOf(vehicle) - from.y) <= NEAR.vertical;

/** The hull and others that stand too close to it, or to one of them, to pass between. */
function groupAround(
  hull: OrientedRect,
  vehicles: readonly Vehicle[],
  from: Vector3Like,
  to: Point,
): OrientedRect[] {
  const group = [hull];
  const others = vehicles
    .filter((vehicle) => isNear(vehicle, from, GROUP.reach))
    .flatMap((vehicle) => hullOf(vehicle) ?? [])
    .filter((other) => !other.contains(to.x, to.z));
  for (const { cx, cz, ux, uz, halfLen, halfWid } of group) {
    const reach = new OrientedRect(cx, cz, ux, uz, halfLen + CORNER_MARGIN, halfWid + CORNER_MARGIN);
    for (const other of others) {
      const isKnown = group.some((member) => member.cx === other.cx && member.cz === other.cz);
      if (group.length < GROUP.max && !isKnown && reach.overlaps(other)) group.push(other);
    }
  }
  return group;
}

const hullOf = (vehicle: Vehicle): OrientedRect | undefined => footprintOf(vehicle, HULL_MARGIN);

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

const cornersOf = (hull: OrientedRect): Point[] =>
  [-1, 1].flatMap((end) =>
    [-1, 1].map((side) =>
      hull.toWorld(end * (hull.halfLen + CORNER_MARGIN), side * (hull.halfWid + CORNER_MARGIN)),
    ),
  );

/** The first corner of the shortest way around the hulls that is open ground. */
function bestCorner(
  hulls: readonly OrientedRect[],
  nav: NavGrid,
  from: Vector3Like,
  to: Point,
): Point | undefined {
  const corners = hulls
    .flatMap(cornersOf)
    .filter(({ x, z }) => nav.walkable(x, z, from.y) && !hulls.some((hull) => hull.contains(x, z)));
  const leg = (a: Point, b: Point): number =>
    hulls.some((hull) => crosses(hull, a, b)) ? Infinity : flatDistance(a, b);
  const legs = corners.map((a) => corners.map((b) => leg(a, b)));
  // The length of the way on from each corner. Every round allows for one corner more.
  let onward = corners.map((corner) => leg(corner, to));
  for (let round = 0; round <= hulls.length; round++)
    onward = legs.map((row) => Math.min(...row.map((length, n) => length + (onward[n] ?? Infinity))));

  let [best, shortest]: [Point | undefined, number] = [undefined, Infinity];
  for (const [n, corner] of corners.entries()) {
    if (flatDistance(corner, from) < CORNER_ARRIVAL) continue;
    const length = leg(from, corner) + (onward[n] ?? Infinity);
    if (length < shortest && nav.clear(from.x, from.z, corner.x, corner.z, from.y))
      [best, shortest] = [corner, length];
  }
  return best;
}
