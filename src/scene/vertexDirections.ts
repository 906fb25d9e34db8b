// Repairs vertex normals and tangents that have no direction. Some exporters write zeros or NaN where a triangle has no
// area or no texture coordinates. Shaders normalise them, so they would draw invalid colours.
import { type BufferAttribute, type BufferGeometry, type InterleavedBufferAttribute, Vector3 } from 'three';

type VertexAttribute = BufferAttribute | InterleavedBufferAttribute;

/** Beyond these squared lengths, a shader's arithmetic ends in zero or infinity. */
const SQUARED_LENGTHS = [1e-12, 1e12] as const;

const hasDirection = (vector: Vector3): boolean => {
  const squared = vector.lengthSq();
  return squared > SQUARED_LENGTHS[0] && squared < SQUARED_LENGTHS[1];
};

/** Repairs the normals and tangents of a loaded model's geometry. */
export function repairDirections({ attributes, index }: BufferGeometry): void {
  const { position, normal, tangent } = attributes;
  if (!position || !normal) return;
  repairNormals(normal, position, index?.array);
  if (tangent) repairTangents(tangent, normal, index?.array);
}

/** A repaired normal is the mean of the triangles around it, by area. */
export function repairNormals(
  normals: VertexAttribute,
  positions: VertexAttribute,
  corners?: ArrayLike<number>,
): void {
  const current = new Vector3();
  const broken = verticesWhere(
    normals,
    (vertex) => !hasDirection(current.fromBufferAttribute(normals, vertex)),
  );
  const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
  for (const [vertex, triangles] of trianglesAround(broken, positions.count, corners)) {
    const sum = new Vector3();
    for (const [first, second, third] of triangles) {
      a.fromBufferAttribute(positions, first);
      b.fromBufferAttribute(positions, second).sub(a);
      c.fromBufferAttribute(positions, third).sub(a);
      sum.add(b.cross(c));
    }
    if (!hasDirection(sum.normalize())) sum.set(0, 1, 0);
    normals.setXYZ(vertex, sum.x, sum.y, sum.z);
  }
}

/** A repaired tangent follows the other corners of its triangles, at a right angle to its own normal. */
function repairTangents(
  tangents: VertexAttribute,
  normals: VertexAttribute,
  corners?: ArrayLike<number>,
): void {
  const [normal, tangent] = [new Vector3(), new Vector3()];
  // Shaders normalise the cross product too, times the fourth number, which is 1 or -1.
  const isBroken = (vertex: number): boolean => {
    normal.fromBufferAttribute(normals, vertex).cross(tangent.fromBufferAttribute(tangents, vertex));
    return !hasDirection(normal.multiplyScalar(tangents.getW(vertex)));
  };
  const broken = verticesWhere(tangents, isBroken);
  for (const [vertex, triangles] of trianglesAround(broken, tangents.count, corners)) {
    const sum = new Vector3();
    let side = 0;
    for (const other of triangles.flat()) {
      if (broken.has(other)) continue;
      sum.add(tangent.fromBufferAttribute(tangents, other));
      side += tangents.getW(other);
    }
    normal.fromBufferAttribute(normals, vertex);
    if (!hasDirection(sum.projectOnPlane(normal))) {
      sum.set(1, 0, 0).projectOnPlane(normal);
      if (sum.lengthSq() < 0.1) sum.set(0, 0, 1).projectOnPlane(normal);
    }
    sum.normalize();
    tangents.setXYZW(vertex, sum.x, sum.y, sum.z, side < 0 ? -1 : 1);
  }
}

function verticesWhere({ count }: VertexAttribute, matches: (vertex: number) => boolean): Set<number> {
  const found = new Set<number>();
  for (let vertex = 0; vertex < count; vertex++) if (matches(vertex)) found.add(vertex);
  return found;
}

/** Leaves out vertices without a triangle: they may belong to another mesh, which shares the list. */
function trianglesAround(
  vertices: ReadonlySet<number>,
  count: number,
  corners?: ArrayLike<number>,
): Map<number, [number, number, number][]> {
  const found = new Map<number, [number, number, number][]>();
  if (vertices.size === 0) return found;
  const cornerAt = (at: number): number => corners?.[at] ?? at;
  for (let at = 0; at + 2 < (corners?.length ?? count); at += 3) {
    const triangle: [number, number, number] = [cornerAt(at), cornerAt(at + 1), cornerAt(at + 2)];
    for (const vertex of triangle) {
      if (!vertices.has(vertex)) continue;
      const known = found.get(vertex);
      if (known) known.push(triangle);
      else found.set(vertex, [triangle]);
    }
  }
  return found;
}
