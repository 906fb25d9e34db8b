import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { BufferAttribute, type BufferGeometry } from '#scene/three.ts';
import { updateSurfaceGeometry } from './surfaceGeometry.ts';
import { SURFACE } from './surfaces.ts';

/** Applies a document's terrain paint as splat weights to a geometry whose vertices are its grid samples. */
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
  updateSurfaceGeometry(geometry, textureScale, (x, _y, z, weights) => {
    const column = Math.round((x - origin[0]) / cell);
    const row = Math.round((z - origin[2]) / cell);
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
