import { clamp } from '#core/math.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

/** Fraction of its speed that a boat keeps after a collision, and after running aground. */
const COLLISION_SPEED_FACTOR = 0.6;
const AGROUND_SPEED_FACTOR = 0.5;
/** Keel sample points, in metres along the heading. */
const KEEL_SAMPLES = [3.4, 0, -2.8];
/** Terrain height in metres above which a boat runs aground. */
const AGROUND_HEIGHT = -0.45;
/** In metres: how far one step slides a grounded boat, and the sampling offset of the terrain gradient. */
const SLIDE_DISTANCE = 0.3;
const GRADIENT_OFFSET = 2;
/** Below this distance in metres, two boats have no defined separation direction. */
const MIN_SEPARATION = 0.001;

/** Fallback without physics: keeps boats apart, in the water and inside the map's bounds. */
export function collideBoats(boats: readonly Boat[], map: BuiltMap): void {
  const { minX, maxX, minZ, maxZ } = map.bounds;
  boats.forEach((boat, index) => {
    if (!boat.afloat) return;
    for (let n = index + 1; n < boats.length; n++) {
      const other = boats[n];
      if (other?.afloat) separate(boat, other);
    }
    for (const ahead of KEEL_SAMPLES) slideOffGround(boat, ahead, map);
    for (const { x, z, r } of map.boatColliders) boat.pushFromCircle(x, z, r);
    boat.x = clamp(boat.x, minX, maxX);
    boat.z = clamp(boat.z, minZ, maxZ);
  });
}

function separate(a: Boat, b: Boat): void {
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  const distance = Math.hypot(dx, dz);
  const overlap = a.type.radius + b.type.radius - distance;
  if (overlap <= 0 || distance <= MIN_SEPARATION) return;
  const share = overlap / 2 / distance;
  a.x -= dx * share;
  a.z -= dz * share;
  b.x += dx * share;
  b.z += dz * share;
  a.speed *= COLLISION_SPEED_FACTOR;
  b.speed *= COLLISION_SPEED_FACTOR;
}

/** Slides the boat down the terrain gradient, into deeper water. */
function slideOffGround(boat: Boat, ahead: number, { heightAt }: BuiltMap): void {
  const x = boat.x + Math.sin(boat.heading) * ahead;
  const z = boat.z + Math.cos(boat.heading) * ahead;
  if (heightAt(x, z) < AGROUND_HEIGHT) return;
  const riseX = heightAt(x + GRADIENT_OFFSET, z) - heightAt(x - GRADIENT_OFFSET, z);
  const riseZ = heightAt(x, z + GRADIENT_OFFSET) - heightAt(x, z - GRADIENT_OFFSET);
  const steepness = Math.hypot(riseX, riseZ) || 1;
  boat.x -= (riseX / steepness) * SLIDE_DISTANCE;
  boat.z -= (riseZ / steepness) * SLIDE_DISTANCE;
  boat.speed *= AGROUND_SPEED_FACTOR;
}
