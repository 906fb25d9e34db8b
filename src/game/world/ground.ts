// Where people stand, and where they swim.
import { CHARACTER } from '#content/stock/character.ts';
import { waveHeight } from '#core/waves.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';

/** Metres of water from which on people look for a way around it. */
const DEEP = CHARACTER.swimDepth - 0.3;

/** The highest surface at the point that somebody standing at the height `fromY` can step onto. */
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

/** The surface of the water at a moment; −Infinity where there is none. */
export function waterHeight(map: BuiltMap, x: number, z: number, time: number): number {
  const inland = map.waterHeightAt?.(x, z) ?? -Infinity;
  return map.ocean === false ? inland : Math.max(inland, waveHeight(x, z, time));
}

export function isDeepWater(map: BuiltMap, x: number, z: number): boolean {
  // The waves of the sea come and go: its depth is that of the ground.
  if (map.ocean !== false) return map.heightAt(x, z) < -DEEP;
  return waterHeight(map, x, z, 0) - groundHeight(map, x, z, Infinity) > DEEP;
}
