// The heightfield of a map document. Each quad is two triangles, split from its north-east to its south-west corner;
// movement, raycasts, physics and rendering all use this same surface.
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { clamp } from '#core/math.ts';

/** The terrain height at a point, clamped to the nearest edge outside the grid. */
export function terrainHeight(
  { width, depth, cell, origin, heights }: TerrainGrid,
  x: number,
  z: number,
): number {
  const u = clamp((x - origin[0]) / cell, 0, width - 1);
  const v = clamp((z - origin[2]) / cell, 0, depth - 1);
  const i = Math.min(width - 2, Math.floor(u));
  const j = Math.min(depth - 2, Math.floor(v));
  const fx = u - i;
  const fz = v - j;
  const at = j * width + i;
  const east = heights[at + 1] ?? 0;
  const south = heights[at + width] ?? 0;
  if (fx + fz <= 1) {
    const corner = heights[at] ?? 0;
    return origin[1] + corner + (east - corner) * fx + (south - corner) * fz;
  }
  const corner = heights[at + width + 1] ?? 0;
  return origin[1] + corner + (south - corner) * (1 - fx) + (east - corner) * (1 - fz);
}

export interface TriangleList {
  /** Three floats per vertex. */
  vertices: Float32Array;
  /** 0, 1, 2 …: no vertex is shared. */
  indices: Uint32Array;
}

/** The (east, south) offsets of the vertices of a quad's two triangles; both face up. */
const CORNERS = [0, 0, 0, 1, 1, 0, 1, 0, 0, 1, 1, 1] as const;

export function terrainTriangles({ width, depth, cell, origin, heights }: TerrainGrid): TriangleList {
  const vertices = new Float32Array((width - 1) * (depth - 1) * 18);
  let to = 0;
  for (let j = 0; j < depth - 1; j++) {
    for (let i = 0; i < width - 1; i++) {
      for (let corner = 0; corner < CORNERS.length; corner += 2) {
        const column = i + (CORNERS[corner] ?? 0);
        const row = j + (CORNERS[corner + 1] ?? 0);
        vertices[to++] = origin[0] + column * cell;
        vertices[to++] = origin[1] + (heights[row * width + column] ?? 0);
        vertices[to++] = origin[2] + row * cell;
      }
    }
  }
  const indices = new Uint32Array(vertices.length / 3);
  for (let vertex = 0; vertex < indices.length; vertex++) indices[vertex] = vertex;
  return { vertices, indices };
}
