// Finds places on the map's streets for spawning soldiers and parking vehicles.
import { flatDistance, V } from '../../js/sdk/index.js';

/** From a road tile's centre to the middle of the block beside it, and to a parking lane. In metres. */
const TO_BLOCK = 24;
const TO_PARKING_LANE = 3;

/** One tile of a straight street. */
class Street {
  constructor({ x, y = 0, z, conn }) {
    this.pos = new V(x, y, z);
    this.axis = conn.e ? new V(1, 0, 0) : new V(0, 0, 1);
  }

  /** The direction along the street that leads toward a point. */
  toward(point) {
    const along = (point.x - this.pos.x) * this.axis.x + (point.z - this.pos.z) * this.axis.z;
    return this.axis.clone().multiplyScalar(along < 0 ? -1 : 1);
  }

  /** The point that lies `right` metres to the right of the centre, for someone facing `direction`. */
  beside(direction, right) {
    return new V(-direction.z, 0, direction.x).multiplyScalar(right).add(this.pos);
  }

  /** The position and heading of a vehicle parked on the right-hand side. */
  parking(direction) {
    return { at: this.beside(direction, TO_PARKING_LANE), heading: Math.atan2(direction.x, direction.z) };
  }
}

export const straightStreets = (map) =>
  map.roads.filter(({ piece }) => piece === 'straight').map((tile) => new Street(tile));

/** Sorts things that have a `pos`, or are positions, by their distance from a point. */
export const nearestFirst = (things, point) =>
  things.toSorted((a, b) => flatDistance(a.pos ?? a, point) - flatDistance(b.pos ?? b, point));

/**
 * The street tiles of a base's districts, nearest first to the one that is closest to the front; none on a map without
 * roads.
 */
export function homeStreets(map, districts, front) {
  const bordersBase = (street) =>
    [-TO_BLOCK, TO_BLOCK].some((right) => {
      const { x, z } = street.beside(street.axis, right);
      return districts.includes(map.regionAt(x, z));
    });
  const streets = straightStreets(map).filter(bordersBase);
  const [first] = nearestFirst(streets, front);
  return first ? nearestFirst(streets, first.pos) : [];
}
