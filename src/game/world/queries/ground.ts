// Ground and water height queries.
import { CHARACTER } from '#content/stock/character.ts';
import { waveHeight } from '#core/waves.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';

/** Water depth in metres from which paths avoid it. */
const DEEP = CHARACTER.swimDepth - 0.3;

/** A body this far below the top of an obstacle, in metres, still stands on it and not beside it. */
export const SKIN = 0.05;

/**
 * The highest surface at the point that a character standing at height `fromY` can step onto. Nobody steps onto the tops
 * of obstacles, but they carry whoever is less than `topReach` metres below them. Without a height they don't count.
 */
export function groundHeight(map: BuiltMap, x: number, z: number, fromY: number, topReach = SKIN): number {
  const reach = fromY + CHARACTER.stepUp;
  let height = map.heightAt(x, z);
  const { staticMeshes } = map;
  if (staticMeshes) {
    for (const floor of staticMeshes.heights(x, z)) if (floor > height && floor <= reach) height = floor;
  }
  for (const { rect, top } of map.platformsAt(x, z)) {
    if (top > height && top <= reach && rect.contains(x, z)) height = top;
  }
  const topLimit = fromY + topReach;
  // Most bodies stand on the floor, and need no search.
  return topLimit > height + 2 * SKIN && topLimit < Infinity
    ? highestTop(map, x, z, height, topLimit)
    : height;
}

/** The highest top of an obstacle between two heights, or else the lower height. */
function highestTop(map: BuiltMap, x: number, z: number, from: number, to: number): number {
  let height = from;
  for (const { rect, maxY } of map.solidsAt(x, z)) {
    if (maxY > height && maxY <= to && rect.contains(x, z)) height = maxY;
  }
  for (const post of map.collidersAt(x, z)) {
    if (post.top > height && post.top <= to && Math.hypot(x - post.x, z - post.z) < post.r) height = post.top;
  }
  return height;
}

/** The water surface height at a given time; −Infinity where there is no water. */
export const waterHeight = (map: BuiltMap, x: number, z: number, time: number): number =>
  waterSurface(map, x, z, waveHeight(x, z, time));

export function isDeepWater(map: BuiltMap, x: number, z: number): boolean {
  // Ocean depth ignores the waves.
  if (map.ocean !== false) return map.heightAt(x, z) < -DEEP;
  return waterHeight(map, x, z, 0) - groundHeight(map, x, z, Infinity) > DEEP;
}
