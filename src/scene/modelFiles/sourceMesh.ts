import type { Matrix4 } from '#scene/three.ts';
import type { SourceMaterial } from './sourceMaterial.ts';

/** Triangles of one material as they lie in their file, and the transform that puts them in their place. */
export interface SourceMesh {
  material: SourceMaterial;
  transform: Matrix4;
  /** Three numbers a vertex. */
  position: Float32Array;
  normal?: Float32Array;
  /** Two numbers a vertex. */
  uv?: Float32Array;
  /** Three vertex numbers a triangle; the vertices in their order when missing. */
  index?: ArrayLike<number>;
}

export interface SourceModel {
  meshes: SourceMesh[];
  /** What the file's maker added for the game to read. */
  extras?: unknown;
}
