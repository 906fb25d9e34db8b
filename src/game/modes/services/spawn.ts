import { V } from '#core/vector.ts';
import type { Spot } from '../modeDefinition.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Where somebody new has room. */
export interface SpawnServices {
  /** The open ground nearest to the place, if there is any within some metres. */
  nearest(place: Spot, radius?: number): V | undefined;
  /** The same close by, or the place itself. */
  open(place: Spot): V;
  /** Open ground around the place where nobody stands yet; nothing when it finds none. */
  spread(place: Spot, options?: SpreadOptions): V | undefined;
}

export interface SpreadOptions {
  /** Metres from the place. */
  readonly min?: number;
  readonly max?: number;
  readonly attempts?: number;
  /** Metres from everybody who is alive. */
  readonly clearance?: number;
  readonly rng?: () => number;
}

const MOST_ATTEMPTS = 100;
/** Metres that open ground may be nearer to the place, or farther from it, than was asked for. */
const NEARER = 1;
const FARTHER = 2;

export function spawnFamily(context: ServiceContext): SpawnServices {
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
    spread(place, { min = 4, max = 8, attempts = 20, clearance = 2.5, rng = Math.random } = {}) {
      active();
      const center = point(place);
      for (const distance of [min, max, clearance]) duration(distance);
      if (max < min || !Number.isInteger(attempts) || attempts < 1 || attempts > MOST_ATTEMPTS) {
        throw new Error('Invalid spawn search');
      }
      for (let attempt = 0; attempt < attempts; attempt++) {
        const angle = rng() * 2 * Math.PI;
        const away = min + rng() * (max - min);
        const spot = openSpot(center.x + Math.cos(angle) * away, center.z + Math.sin(angle) * away, center.y);
        const distance = spot.distanceTo(center);
        const isRoom =
          distance >= min - NEARER &&
          distance <= max + FARTHER &&
          world.nav.walkable(spot.x, spot.z, spot.y) &&
          !world.characters.some(
            ({ alive, removed, pos }) => alive && !removed && pos.distanceTo(spot) < clearance,
          );
        if (isRoom) return spot;
      }
      return undefined;
    },
  });
}
