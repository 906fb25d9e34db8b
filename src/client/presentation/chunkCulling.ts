import type { V } from '#core/vector.ts';
import type { BufferGeometry, Object3D, Sphere } from '#scene/three.ts';

/** Chunks are still rendered this far beyond the fog, in metres. */
const MARGIN = 10;

/** A chunk's bounding sphere, in world space. */
const sphereOf = (chunk: Object3D & { readonly geometry?: BufferGeometry }): Sphere | null | undefined =>
  (chunk.userData.chunkSphere as Sphere | undefined) ?? chunk.geometry?.boundingSphere;

/** Hides the chunks that fog covers entirely; `fogFar` is in metres. */
export function cullChunks(chunks: readonly Object3D[], eye: V, fogFar: number): void {
  for (const chunk of chunks) {
    const sphere = sphereOf(chunk);
    if (!sphere) continue;
    const { center, radius } = sphere;
    chunk.visible = Math.hypot(center.x - eye.x, center.z - eye.z) - radius < fogFar + MARGIN;
  }
}
