import { type Mesh, Vector3 } from '#scene/three.ts';

const SAMPLES_PER_MESH = 5000;

export const vertexCount = ({ geometry }: Mesh): number => geometry.getAttribute('position')?.count ?? 0;

/** Visits an even sample of a mesh's vertices: posed, in world space. The vector is reused between calls. */
export function sampleVertices(mesh: Mesh, visit: (point: Vector3) => void): void {
  const count = vertexCount(mesh);
  const stride = Math.max(1, Math.floor(count / SAMPLES_PER_MESH));
  const point = new Vector3();
  for (let index = 0; index < count; index += stride) {
    visit(mesh.getVertexPosition(index, point).applyMatrix4(mesh.matrixWorld));
  }
}
