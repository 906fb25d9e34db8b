// Point queries for the material at a position.
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { V } from '#core/vector.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { PLATFORM_THICKNESS } from '#simulation/map/mapRecord.ts';

/** "wood" inside a platform, "dirt" below the terrain, else undefined. Ignores walls and posts. */
export function softAt(map: BuiltMap, { x, y, z }: V): ParticleKind | undefined {
  for (const { rect, top, thickness = PLATFORM_THICKNESS } of map.platformsAt(x, z)) {
    if (y < top && y > top - thickness && rect.contains(x, z)) return 'wood';
  }
  return y < map.heightAt(x, z) ? 'dirt' : undefined;
}

/** The surface material of the solid containing the point, if any. */
export function solidAt(map: BuiltMap, point: V): ParticleKind | undefined {
  const { x, y, z } = point;
  for (const post of map.collidersAt(x, z)) {
    if (y < post.top && Math.hypot(x - post.x, z - post.z) < post.r) return post.effect;
  }
  for (const { rect, minY, maxY, effect } of map.solidsAt(x, z)) {
    if (y > minY && y < maxY && rect.contains(x, z)) return effect;
  }
  return softAt(map, point);
}
