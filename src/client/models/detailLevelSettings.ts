export interface DetailLevel {
  /** The share of the triangles that it aims at. */
  readonly keep: number;
  /** How much the shape may change, as a share of its size. */
  readonly error: number;
  /** Taken from this distance on, in radii of the mesh. */
  readonly from: number;
}

export interface DetailOptions {
  /** Meshes with fewer are left alone. */
  readonly minTriangles: number;
  readonly levels: readonly DetailLevel[];
  /** A level that keeps more than this share of the one before isn't worth having. */
  readonly worthwhile: number;
}

export const DETAIL: DetailOptions & { readonly hysteresis: number } = Object.freeze({
  minTriangles: 2000,
  levels: Object.freeze([
    Object.freeze({ keep: 0.5, error: 0.01, from: 14 }),
    Object.freeze({ keep: 0.15, error: 0.04, from: 36 }),
  ]),
  worthwhile: 0.8,
  /** The share by which a level begins nearer while it shows, so that nothing flickers at the border. */
  hysteresis: 0.08,
});
