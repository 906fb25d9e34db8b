import { distanceToEdge } from '#core/bounds.ts';
import { V } from '#core/vector.ts';
import type { MapRecord } from '../mapRecord.ts';
import { waterSurface } from '../waterSurface.ts';

/** In metres. An NPC drowns before it has swum farther. */
const SEARCH_RADIUS = 40;
const STEP = 2;
const DIRECTIONS = 16;
/** Metres above the ground. In waves, swimmers climb onto what is lower. */
const CHEST_HEIGHT = 1.2;

/** Dry land near a point in the water; undefined on land, or where there is none within a swimmer's reach. */
export function nearestShore(map: MapRecord, x: number, z: number): V | undefined {
  const isDry = (x: number, z: number): boolean => map.heightAt(x, z) >= waterSurface(map, x, z);
  if (isDry(x, z)) return undefined;
  for (let distance = STEP; distance <= SEARCH_RADIUS; distance += STEP) {
    for (let n = 0; n < DIRECTIONS; n++) {
      const angle = (2 * Math.PI * n) / DIRECTIONS;
      const shore = new V(x + distance * Math.cos(angle), 0, z + distance * Math.sin(angle));
      // Lakes end at the edge of the map, and the ground does not.
      if (distanceToEdge(map.bounds, shore) < 0 || !isDry(shore.x, shore.z)) continue;
      shore.y = map.heightAt(shore.x, shore.z);
      if (!isInWall(map, shore)) return shore;
    }
  }
  return undefined;
}

/** Whether there is no room to stand, as on a small island below a house. */
function isInWall(map: MapRecord, { x, y, z }: V): boolean {
  const chest = y + CHEST_HEIGHT;
  return map
    .solidsAt(x, z)
    .some(({ rect, minY, maxY }) => minY < chest && maxY > chest && rect.contains(x, z));
}
