// Repairs vertex normals and tangents that have no direction. Some exporters write zeros or NaN where a triangle has no
// area or no texture coordinates. Shaders normalise them, so they would draw invalid colours.
import {
  type BufferAttribute,
  type BufferGeometry,
  type InterleavedBufferAttribute,
  Vector3,
  Vector4,
} from 'three';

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
  const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
  repair(normals, corners, {
    isBroken: (vertex) => !hasDirection(a.fromBufferAttribute(normals, vertex)),
    measure([first, second, third], out) {
      a.fromBufferAttribute(positions, first);
      b.fromBufferAttribute(positions, second).sub(a);
      c.fromBufferAttribute(positions, third).sub(a);
      const { x, y, z } = b.cross(c);
      out.set(x, y, z, 0);
    },
    write(vertex, { x, y, z }) {
      if (!hasDirection(a.set(x, y, z).normalize())) a.set(0, 1, 0);
      normals.setXYZ(vertex, a.x, a.y, a.z);
    },
  });
}

/** A repaired tangent follows the other corners of its triangles, at a right angle to its own normal. */
function repairTangents(
  tangents: VertexAttribute,
  normals: VertexAttribute,
  corners?: ArrayLike<number>,
): void {
  const [normal, tangent, neighbour] = [new Vector3(), new Vector3(), new Vector4()];
  // Shaders normalise the cross product too, times the fourth number, which is 1 or -1.
  const isBroken = (vertex: number): boolean => {
    normal.fromBufferAttribute(normals, vertex).cross(tangent.fromBufferAttribute(tangents, vertex));
    return !hasDirection(normal.multiplyScalar(tangents.getW(vertex)));
  };
  repair(tangents, corners, {
    isBroken,
    measure(triangle, out) {
      out.set(0, 0, 0, 0);
      for (const corner of triangle) {
        if (isBroken(corner)) continue;
        const { x, y, z } = tangent.fromBufferAttribute(tangents, corner);
        out.add(neighbour.set(x, y, z, tangents.getW(corner)));
      }
    },
    write(vertex, { x, y, z, w }) {
      normal.fromBufferAttribute(normals, vertex);
      if (!hasDirection(tangent.set(x, y, z).projectOnPlane(normal))) {
        tangent.set(1, 0, 0).projectOnPlane(normal);
        if (tangent.lengthSq() < 0.1) tangent.set(0, 0, 1).projectOnPlane(normal);
      }
      tangent.normalize();
      tangents.setXYZW(vertex, tangent.x, tangent.y, tangent.z, w < 0 ? -1 : 1);
    },
  });
}

interface Repair {
  isBroken(vertex: number): boolean;
  /** Sets `out` to what a triangle adds to the sum of each of its broken corners. */
  measure(triangle: readonly [number, number, number], out: Vector4): void;
  write(vertex: number, sum: Vector4): void;
}

const BROKEN = 1;
const IN_TRIANGLE = 2;

/** Large models may have millions of broken vertices, or hundreds of meshes that share one list of vertices. */
function repair(
  { count }: VertexAttribute,
  corners: ArrayLike<number> | undefined,
  { isBroken, measure, write }: Repair,
): void {
  const few = corners && corners.length < count ? corners : undefined;
  let states: Uint8Array | undefined;
  for (let at = 0; at < (few?.length ?? count); at++) {
    const vertex = few?.[at] ?? at;
    if (!isBroken(vertex)) continue;
    states ??= new Uint8Array(count);
    states[vertex] = BROKEN;
  }
  if (!states) return;

  const sums = new Float32Array(4 * count);
  const [measured, sum] = [new Vector4(), new Vector4()];
  const cornerAt = (at: number): number => corners?.[at] ?? at;
  for (let at = 0; at + 2 < (corners?.length ?? count); at += 3) {
    const triangle = [cornerAt(at), cornerAt(at + 1), cornerAt(at + 2)] as const;
    if (!triangle.some((vertex) => states[vertex])) continue;
    measure(triangle, measured);
    for (const vertex of triangle) {
      if (!states[vertex]) continue;
      states[vertex] = IN_TRIANGLE;
      sum
        .fromArray(sums, 4 * vertex)
        .add(measured)
        .toArray(sums, 4 * vertex);
    }
  }
  // A vertex without a triangle may belong to another mesh.
  for (let vertex = 0; vertex < count; vertex++)
    if (states[vertex] === IN_TRIANGLE) write(vertex, sum.fromArray(sums, 4 * vertex));
}
