// A city's terrain: each region at its own height, sloping down to the shore and the seabed.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Mesh, Object3D } from '#scene/three.ts';
import type { RegionSettings } from './mapDefinition.ts';
import { NearestCells } from './nearestCells.ts';
import type { RegionGrid } from './regionGrid.ts';
import { MIN_SEABED_HEIGHT, terrainHeights } from './terrainHeights.ts';
import { terrainMesh } from './terrainMesh.ts';

/**
 * The functions share one heightfield, computed once, so the mesh and the height queries agree.
 */
export interface Terrain {
  heightAt: (x: number, z: number) => number;
  /** The nearest land from the water, at height 0. */
  nearestLand: (x: number, z: number) => V | undefined;
  /** Metres; 0 on the water and outside the grid. */
  distanceToSea: (x: number, z: number) => number;
  /** Adds the terrain mesh, with square cells of `step` metres, to the scene. */
  buildMesh: (scene: Object3D, step: number) => Mesh;
}

export function buildTerrain(
  grid: RegionGrid,
  regions: ReadonlyMap<string, RegionSettings>,
  seed: number,
): Terrain {
  const { w, h, mpp, ids, sea, originX, originZ } = grid;
  // Both searches are needed by the heights below, and stay in use for the queries afterwards.
  // They measure in cells, hence the factor `mpp` later.
  const toSea = new NearestCells(w, h, (cell) => ids[cell] === sea);
  const toLand = new NearestCells(w, h, (cell) => ids[cell] !== sea);
  const heights = terrainHeights(grid, regions, seed, toSea, toLand);

  // Blends the four nearest cells linearly. Heights belong to cell centres, hence the -0.5: with
  // an origin of -120 and 2 m cells, x = -119 gives `fx` = 0, exactly the first column.
  const heightAt = (x: number, z: number): number => {
    const fx = (x - originX) / mpp - 0.5;
    const fz = (z - originZ) / mpp - 0.5;
    if (fx < -1 || fz < -1 || fx > w || fz > h) return MIN_SEABED_HEIGHT;
    const i = Math.floor(fx);
    const j = Math.floor(fz);
    const a = fx - i;
    const b = fz - j;
    // Past the outermost centres both indices fall on the same border cell, so its height is held
    // instead of read from outside the array.
    const i0 = i < 0 ? 0 : i < w ? i : w - 1;
    const i1 = i + 1 < w ? i + 1 : w - 1;
    const row0 = (j < 0 ? 0 : j < h ? j : h - 1) * w;
    const row1 = (j + 1 < h ? j + 1 : h - 1) * w;
    const h00 = heights[row0 + i0] ?? 0;
    const h01 = heights[row1 + i0] ?? 0;
    const north = h00 + ((heights[row0 + i1] ?? 0) - h00) * a;
    const south = h01 + ((heights[row1 + i1] ?? 0) - h01) * a;
    return north + (south - north) * b;
  };

  const nearestLand = (x: number, z: number): V | undefined => {
    const i = grid.cellX(x);
    const j = grid.cellZ(z);
    // A point outside the grid searches from the closest border cell.
    const cellI = clamp(i, 0, w - 1);
    const cellJ = clamp(j, 0, h - 1);
    const land = toLand.sourceOf(cellI, cellJ);
    const isInside = i === cellI && j === cellJ;
    // Undefined if there is no land at all, or if the point already stands on it. Outside the grid
    // a border cell of land is a valid answer, so the second test is for points inside.
    if (land < 0 || (isInside && land === j * w + i)) return undefined;
    return new V(grid.centerX(land % w), 0, grid.centerZ(Math.floor(land / w)));
  };

  const distanceToSea = (x: number, z: number): number => {
    const i = grid.cellX(x);
    const j = grid.cellZ(z);
    return i < 0 || j < 0 || i >= w || j >= h ? 0 : toSea.distanceOf(i, j) * mpp;
  };

  return {
    heightAt,
    nearestLand,
    distanceToSea,
    // Samples the same `heightAt`, so the mesh matches the ground at its vertices. Between them a
    // larger `step` cuts off detail.
    buildMesh(scene, step) {
      const mesh = terrainMesh(grid, regions, { heightAt, distanceToSea }, step);
      scene.add(mesh);
      return mesh;
    },
  };
}
