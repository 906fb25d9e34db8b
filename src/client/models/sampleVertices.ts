import { type Mesh, Vector3 } from '#scene/three.ts';

const SAMPLES_PER_MESH = 5000;

export const vertexCount = ({ geometry }: Mesh): number => geometry.getAttribute('position')?.count ?? 0;

/** Visits an even sample of a mesh's vertices: posed, in world space. The vector is reused between calls. */
export const sampleVertices = (mesh: Mesh, visit: (point: Vector3) => void): void =>
  visitVertices(mesh, visit, Math.max(1, Math.floor(vertexCount(mesh) / SAMPLES_PER_MESH)));

/** Like `sampleVertices`, for each vertex, or every `stride`th. */
export function visitVertices(mesh: Mesh, visit: (point: Vector3) => void, stride = 1): void {
  const count = vertexCount(mesh);
  const point = new Vector3();
  for (let index = 0; index < count; index += stride) {
    visit(mesh.getVertexPosition(index, point).applyMatrix4(mesh.matrixWorld));
  }
}
