import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';

/** One triangle of a map's static meshes, in world space. */
export interface MeshTriangle {
  tri: { a: V; b: V; c: V };
  normal: V;
  /** The mesh object that it came from. */
  id: string;
  /** False if it can't be stood on at any slope. */
  walkable: boolean;
  minY: number;
  maxY: number;
}

export interface MeshRayHit {
  /** Metres from the origin. */
  t: number;
  effect: 'stone';
  /** The mesh object that was hit. */
  mesh: string;
}

export interface WallContact {
  /** The closest points on the capsule's axis and on the triangle. */
  pair: [V, V];
  distance: number;
  row: MeshTriangle;
}

export interface Ceiling {
  /** Metres above the feet. */
  height: number;
  /** The horizontal unit vector towards where it is higher; zero if it is level. */
  x: number;
  z: number;
}

/** Collision queries and raycasts against a map's triangle meshes. */
export interface StaticMeshes {
  readonly triangles: readonly MeshTriangle[];
  /** One vertex array per solid mesh, nine floats per triangle. */
  readonly physics: readonly Float32Array[];
  /** The same for convex meshes, over whose edges vehicles slide. */
  readonly convex: readonly Float32Array[];
  /** Every floor under the point, lowest first. */
  heights(x: number, z: number): readonly number[];
  ray(
    origin: V,
    direction: V,
    range: number,
    accept?: (row: MeshTriangle) => boolean,
  ): MeshRayHit | undefined;
  wallContacts(p: V, height: number, radius: number, step?: number): WallContact[];
  fits(x: number, z: number, y: number, height: number, radius: number, step?: number): boolean;
  headroom(x: number, z: number, y: number, height: number, radius: number, step: number): boolean;
  /** The lowest ceiling within `height` above the feet. */
  ceiling(x: number, z: number, y: number, height: number, radius: number, step: number): Ceiling | undefined;
  supportHeight(p: V, height: number, radius: number, step: number, fromY?: number): number;
  intersectsBox(rect: OrientedRect, minY: number, maxY: number): boolean;
  pushOut(p: V, height: number, radius: number, step?: number): void;
}
