// Ground and water height queries.
import { CHARACTER } from '#content/stock/character.ts';
import { waveHeight } from '#core/waves.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';

/** Water depth in metres from which paths avoid it. */
const DEEP = CHARACTER.swimDepth - 0.3;

/** The highest surface at the point that a character standing at height `fromY` can step onto. */
export function groundHeight(map: BuiltMap, x: number, z: number, fromY: number): number {
  const reach = fromY + CHARACTER.stepUp;
  let height = map.heightAt(x, z);
  const { staticMeshes } = map;
  if (staticMeshes) {
    for (const floor of staticMeshes.heights(x, z)) if (floor > height && floor <= reach) height = floor;
  }
  for (const { rect, top } of map.platformsAt(x, z)) {
    if (top > height && top <= reach && rect.contains(x, z)) height = top;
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
