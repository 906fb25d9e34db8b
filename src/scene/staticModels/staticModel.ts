import type { SurfaceEffect } from '#content/stock/models.ts';
import type { Material } from '#scene/three.ts';

/** A rectangle of the model's ground plane and the height ranges in which the model is solid there. */
export interface FootprintRect {
  x0: number;
  x1: number;
  z0: number;
  z1: number;
  /** [low, high] in model metres. */
  ranges: [low: number, high: number][];
  /** Whether people stand on it. Only the boxes of outside stairs have this. */
  walkable?: boolean;
}

/** Everything of one model that draws with one material, in model space. */
export interface ModelPart {
  material: Material;
  /** Three numbers per vertex. */
  position: Float32Array;
  normal: Float32Array;
  /** Two numbers per vertex. */
  uv: Float32Array;
  /** Three vertex indices per triangle. */
  index: Uint32Array;
}

/** A model's triangles, sorted into the square cells of its ground plane for quick ray tests. */
export interface ModelRayGrid {
  box: { minX: number; maxX: number; minY: number; maxY: number; minZ: number; maxZ: number };
  /** The grid's low corner and the size and number of its cells. */
  x0: number;
  z0: number;
  cell: number;
  nx: number;
  nz: number;
  /** The triangle numbers of cell (i, j), at j·nx + i. */
  cells: ArrayLike<number>[];
  /** Nine numbers per triangle: the x, y and z of its corners. */
  tris: Float32Array;
  /** Two numbers per triangle: its lowest and highest corner. */
  heights: Float32Array;
  /** The last query that tested each triangle. */
  seen: Uint32Array;
  stamp: number;
}

/**
 * A model ready to be placed many times: in metres, standing on y = 0, centred on the ground plane and with
 * its front facing +Z.
 */
export interface StaticModel {
  readonly id: string;
  /** One per material. */
  readonly parts: readonly ModelPart[];
  /** Width along x, depth along z, height above the ground. */
  readonly size: { readonly w: number; readonly d: number; readonly h: number };
  readonly footprint: readonly FootprintRect[];
  /** Missing where nothing is solid. */
  readonly ray?: ModelRayGrid;
  readonly effect: SurfaceEffect;
  /** Whether the sky's light passes through it. */
  readonly foliage?: boolean;
  /** Triangles of all parts. */
  readonly tris: number;
}
