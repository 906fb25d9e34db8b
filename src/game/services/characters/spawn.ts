import { V } from '#core/vector.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';

/** Finds free spawn positions. */
export interface SpawnServices {
  /** The nearest walkable position within `radius` metres, if any. */
  nearest(place: Spot, radius?: number): V | undefined;
  /** A walkable position close by, or else the position itself. */
  open(place: Spot): V;
  /** A random unoccupied walkable position around the given one; undefined if all attempts fail. */
  spread(place: Spot, options?: SpreadOptions): V | undefined;
}

interface SpreadOptions {
  /** Distance range from the centre, in metres. */
  readonly min?: number;
  readonly max?: number;
  readonly attempts?: number;
  /** Minimum distance from living characters, in metres. */
  readonly clearance?: number;
  readonly rng?: () => number;
}

const MAX_ATTEMPTS = 100;
/** How far snapping to walkable ground may move a position outside the requested range, in metres. */
const INNER_TOLERANCE = 1;
const OUTER_TOLERANCE = 2;

export function createSpawnServices(context: ServiceContext): SpawnServices {
  const { world, active, point, duration } = context;
  const openSpot = (x: number, z: number, y: number): V => new V().copy(world.openSpot(x, z, y) as V);
  return Object.freeze<SpawnServices>({
    nearest(place, radius = 6) {
      active();
      const { x, y, z } = point(place);
      const ground = world.nav.forActor().nearestOpen(x, z, duration(radius), y);
      return ground && openSpot(ground.x, ground.z, y);
    },
    open(place) {
      active();
      const { x, y, z } = point(place);
      return openSpot(x, z, y);
    },
    spread(place, { min = 4, max = 8, attempts = 20, clearance = 2.5, rng = world.random } = {}) {
      active();
      const center = point(place);
      for (const distance of [min, max, clearance]) duration(distance);
      if (max < min || !Number.isInteger(attempts) || attempts < 1 || attempts > MAX_ATTEMPTS) {
        throw new Error('Invalid spawn search');
      }
      const { map, nav } = world;
      const roomAt = (x: number, z: number, y: number): V | undefined => {
        const spot = openSpot(x, z, y);
        const distance = spot.distanceTo(center);
        const isRoom =
          distance >= min - INNER_TOLERANCE &&
          distance <= max + OUTER_TOLERANCE &&
          nav.walkable(spot.x, spot.z, spot.y) &&
          !world.vehicleAt(spot) &&
          !world.characters.some(
            ({ alive, removed, pos }) => alive && !removed && pos.distanceTo(spot) < clearance,
          );
        return isRoom ? spot : undefined;
      };
      const isOnTerrain = Math.abs(map.heightAt(center.x, center.z) - center.y) <= nav.maxStep;
      // Around a hilltop, no ground is as high as the centre.
      let onSlope: V | undefined;
      for (let attempt = 0; attempt < attempts; attempt++) {
        const angle = rng() * 2 * Math.PI;
        const away = min + rng() * (max - min);
        const [x, z] = [center.x + Math.cos(angle) * away, center.z + Math.sin(angle) * away];
        const spot = roomAt(x, z, center.y);
        if (spot) return spot;
        if (isOnTerrain) onSlope ??= roomAt(x, z, map.heightAt(x, z));
      }
      return onSlope;
    },
  });
}
