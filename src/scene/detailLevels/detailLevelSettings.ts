interface DetailLevel {
  /** Target fraction of the triangles. */
  readonly keep: number;
  /** Allowed simplification error, as a fraction of the mesh's size. */
  readonly error: number;
  /** Distance from which the level is used, in mesh radii. */
  readonly from: number;
}

export interface DetailOptions {
  /** Meshes with fewer triangles are not simplified. */
  readonly minTriangles: number;
  readonly levels: readonly DetailLevel[];
  /** A level is dropped if it keeps more than this fraction of the previous level's triangles. */
  readonly worthwhile: number;
}

export const DETAIL: DetailOptions & { readonly hysteresis: number } = Object.freeze({
  minTriangles: 2000,
  levels: Object.freeze([
    Object.freeze({ keep: 0.5, error: 0.01, from: 14 }),
    Object.freeze({ keep: 0.15, error: 0.04, from: 36 }),
  ]),
  worthwhile: 0.8,
  /** Fraction by which the active level's threshold moves nearer, to prevent flicker at the boundary. */
  hysteresis: 0.08,
});
