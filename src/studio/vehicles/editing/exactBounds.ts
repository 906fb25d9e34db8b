import { vertexCount, visitVertices } from '#client/models/sampleVertices.ts';
import { V } from '#core/vector.ts';
import { Box3, type BufferGeometry, type Mesh, SkinnedMesh } from '#scene/three.ts';

type Span = readonly [low: number, high: number];

/** How far each geometry reaches along the directions that were asked for. */
const spans = new WeakMap<BufferGeometry, Map<string, Span>>();

function spanAlong(geometry: BufferGeometry, { x, y, z }: V): Span {
  const known = spans.get(geometry) ?? new Map<string, Span>();
  spans.set(geometry, known);
  const direction = [x, y, z].map((part) => part.toFixed(9)).join();
  let span = known.get(direction);
  if (!span) {
    const position = geometry.getAttribute('position');
    let [low, high] = [Infinity, -Infinity];
    for (let index = 0; index < position.count; index++) {
      const along = x * position.getX(index) + y * position.getY(index) + z * position.getZ(index);
      if (along < low) low = along;
      if (along > high) high = along;
    }
    span = [low, high];
    known.set(direction, span);
  }
  return span;
}

/**
 * The smallest box around a mesh along the world's axes. Every edit asks for it, and a model may have a million vertices:
 * they are only visited again after the mesh was rotated.
 */
export function exactBounds(mesh: Mesh): Box3 {
  const { geometry, matrixWorld } = mesh;
  const bounds = new Box3();
  if (mesh instanceof SkinnedMesh || geometry.morphAttributes.position) {
    visitVertices(mesh, (point) => bounds.expandByPoint(point));
    return bounds;
  }
  if (vertexCount(mesh) === 0) return bounds;
  const rows = matrixWorld.clone().transpose();
  const place = new V().setFromMatrixPosition(matrixWorld);
  for (const axis of [0, 1, 2]) {
    const row = new V().setFromMatrixColumn(rows, axis);
    const scale = row.length();
    const [low, high] = spanAlong(geometry, row.normalize());
    bounds.min.setComponent(axis, low * scale + place.getComponent(axis));
    bounds.max.setComponent(axis, high * scale + place.getComponent(axis));
  }
  return bounds;
}
