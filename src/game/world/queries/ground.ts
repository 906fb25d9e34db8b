// Ground and water height queries.
import { CHARACTER } from '#content/stock/character.ts';
import { waveHeight } from '#core/waves.ts';
import { STEP_TOLERANCE } from '#simulation/characters/movement/walkingHeight.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { PLATFORM_EDGE } from '#simulation/map/mapRecord.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';

/** Water depth in metres from which paths avoid it. */
const DEEP = CHARACTER.swimDepth - 0.3;

/** A body this far below the top of an obstacle, in metres, still stands on it and not beside it. */
export const SKIN = 0.05;

/**
 * The highest surface at the point that a character standing at height `fromY` can step onto: terrain, triangle meshes and
 * platforms, but not the tops of obstacles.
 */
export function groundHeight(map: BuiltMap, x: number, z: number, fromY: number): number {
  const reach = fromY + CHARACTER.stepUp + STEP_TOLERANCE;
  let height = map.heightAt(x, z);
  const { staticMeshes } = map;
  if (staticMeshes) {
    for (const floor of staticMeshes.heights(x, z)) if (floor > height && floor <= reach) height = floor;
  }
  for (const { rect, top, edge = PLATFORM_EDGE } of map.platformsAt(x, z)) {
    if (top > height && top <= reach && rect.contains(x, z, edge)) height = top;
  }
  return height;
}

/**
 * What carries a body that comes down at the point from the height `fromY`: the ground, or the top of an obstacle that is
 * at most `topReach` metres higher.
 */
export function landingHeight(map: BuiltMap, x: number, z: number, fromY: number, topReach = SKIN): number {
  const ground = groundHeight(map, x, z, fromY);
  const topLimit = fromY + topReach;
  // Most bodies stand on the ground, and need no search.
  return topLimit > ground + 2 * SKIN ? highestTop(map, x, z, ground, topLimit) : ground;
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
