import type { ModelPart, ModelRayGrid } from './staticModel.ts';

/** The bounding box of the parts' vertices. */
export function partBounds(parts: readonly Pick<ModelPart, 'position'>[]): ModelRayGrid['box'] {
  const box = {
    minX: Infinity,
    maxX: -Infinity,
    minY: Infinity,
    maxY: -Infinity,
    minZ: Infinity,
    maxZ: -Infinity,
  };
  for (const { position } of parts) {
    for (let at = 0; at < position.length; at += 3) {
      const x = position[at] ?? 0;
      const y = position[at + 1] ?? 0;
      const z = position[at + 2] ?? 0;
      if (x < box.minX) box.minX = x;
      if (x > box.maxX) box.maxX = x;
      if (y < box.minY) box.minY = y;
      if (y > box.maxY) box.maxY = y;
      if (z < box.minZ) box.minZ = z;
      if (z > box.maxZ) box.maxZ = z;
    }
  }
  return box;
}
