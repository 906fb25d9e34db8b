import { gridBounds, type TerrainGrid } from '#content/documents/terrainGrid.ts';
import { distanceToEdge } from '#core/bounds.ts';
import { clamp } from '#core/math.ts';
import { BufferAttribute, type BufferGeometry } from '#scene/three.ts';
import { updateSurfaceGeometry } from './surfaceGeometry.ts';
import { SURFACE } from './surfaces.ts';

/** Vertices this far beyond the grid's edge, in metres, are not at the edge. */
const EDGE_TOLERANCE = 0.01;

/**
 * Applies a document's terrain paint as splat weights to a geometry whose vertices are its grid samples. Vertices beyond
 * the grid are painted like its edge, and are sand up to the level of the sea.
 */
export function updateTerrainPaint(geometry: BufferGeometry, grid: TerrainGrid): void {
  const { width, depth, cell, origin, paint, surface = 'plain', textureScale = 4 } = grid;
  // Bytes suffice for weights that are multiples of a quarter, and large maps have millions of vertices.
  const { count } = geometry.getAttribute('position');
  for (const name of ['surfaceWeightsA', 'surfaceWeightsB']) {
    if (!geometry.hasAttribute(name)) {
      geometry.setAttribute(name, new BufferAttribute(new Uint8Array(count * 4), 4, true));
    }
  }
  const everywhere = SURFACE[surface];
  const bounds = gridBounds(grid);
  updateSurfaceGeometry(geometry, textureScale, (x, y, z, weights) => {
    if (y <= 0 && distanceToEdge(bounds, { x, z }) < -EDGE_TOLERANCE) {
      weights[SURFACE.sand] = 1;
      return;
    }
    const column = clamp(Math.round((x - origin[0]) / cell), 0, width - 1);
    const row = clamp(Math.round((z - origin[2]) / cell), 0, depth - 1);
    const firstColumn = Math.max(0, column - 1);
    const lastColumn = Math.min(column, width - 2);
    const firstRow = Math.max(0, row - 1);
    const lastRow = Math.min(row, depth - 2);
    const share = 1 / Math.max(1, (lastColumn - firstColumn + 1) * (lastRow - firstRow + 1));
    for (let j = firstRow; j <= lastRow; j++) {
      for (let i = firstColumn; i <= lastColumn; i++) {
        const painted = paint?.[j * width + i];
        const slot = painted === undefined ? everywhere : SURFACE[painted];
        weights[slot] = (weights[slot] ?? 0) + share;
      }
    }
  });
}
