import type { V } from '#core/vector.ts';
import type { BufferGeometry, Object3D, Sphere } from '#scene/three.ts';

/** Metres beyond the end of sight up to which the map is still drawn. */
const MARGIN = 10;

/** Around a part of the map, in the world. */
const sphereOf = (chunk: Object3D & { readonly geometry?: BufferGeometry }): Sphere | null | undefined =>
  (chunk.userData.chunkSphere as Sphere | undefined) ?? chunk.geometry?.boundingSphere;

/** Draws only the parts of the map that the fog doesn't hide whole; `sight` is where it does, in metres. */
export function cullChunks(chunks: readonly Object3D[], eye: V, sight: number): void {
  for (const chunk of chunks) {
    const sphere = sphereOf(chunk);
    if (!sphere) continue;
    const { center, radius } = sphere;
    chunk.visible = Math.hypot(center.x - eye.x, center.z - eye.z) - radius < sight + MARGIN;
  }
}
