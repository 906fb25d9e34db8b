import { clamp } from '#core/math.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { Boat } from './craft.ts';

/** Of the speed that two boats keep when they bump into each other, and one that runs aground. */
const BUMP = 0.6;
const AGROUND = 0.5;
/** Metres along the heading where the keel is looked at. */
const KEEL = [3.4, 0, -2.8];
/** Where the ground lies higher than this, in metres, a boat doesn't float. */
const DRAUGHT = -0.45;
/** Metres that a step moves a boat off the ground, and over which the slope is measured. */
const SLIDE = 0.3;
const SLOPE = 2;
/** Metres: boats at the same place have no line to part along. */
const APART = 0.001;

/** Keeps boats apart, in the water and on the map, where no physics does. */
export function collideBoats(boats: readonly Boat[], map: BuiltMap): void {
  const { minX, maxX, minZ, maxZ } = map.bounds;
  boats.forEach((boat, index) => {
    if (!boat.afloat) return;
    for (let n = index + 1; n < boats.length; n++) {
      const other = boats[n];
      if (other?.afloat) part(boat, other);
    }
    for (const ahead of KEEL) slideOffGround(boat, ahead, map);
    for (const { x, z, r } of map.boatColliders) boat.pushFromCircle(x, z, r);
    boat.x = clamp(boat.x, minX, maxX);
    boat.z = clamp(boat.z, minZ, maxZ);
  });
}

function part(a: Boat, b: Boat): void {
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  const distance = Math.hypot(dx, dz);
  const overlap = a.type.radius + b.type.radius - distance;
  if (overlap <= 0 || distance <= APART) return;
  const share = overlap / 2 / distance;
  a.x -= dx * share;
  a.z -= dz * share;
  b.x += dx * share;
  b.z += dz * share;
  a.speed *= BUMP;
  b.speed *= BUMP;
}

/** Down the slope under the keel, into deeper water. */
function slideOffGround(boat: Boat, ahead: number, { heightAt }: BuiltMap): void {
  const x = boat.x + Math.sin(boat.heading) * ahead;
  const z = boat.z + Math.cos(boat.heading) * ahead;
  if (heightAt(x, z) < DRAUGHT) return;
  const riseX = heightAt(x + SLOPE, z) - heightAt(x - SLOPE, z);
  const riseZ = heightAt(x, z + SLOPE) - heightAt(x, z - SLOPE);
  const steepness = Math.hypot(riseX, riseZ) || 1;
  boat.x -= (riseX / steepness) * SLIDE;
  boat.z -= (riseZ / steepness) * SLIDE;
  boat.speed *= AGROUND;
}
