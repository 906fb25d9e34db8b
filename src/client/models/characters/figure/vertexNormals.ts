/** Computes smooth, area-weighted vertex normals. */
export function vertexNormals(positions: Float32Array, indexes: Uint16Array): Float32Array {
  const normals = new Float32Array(positions.length);
  for (let i = 0; i < indexes.length; i += 3) {
    // Indexes count vertices, and each vertex takes three floats. Only triangles that share an
    // index are smoothed together; duplicated vertices keep a hard edge.
    const a = (indexes[i] ?? 0) * 3;
    const b = (indexes[i + 1] ?? 0) * 3;
    const c = (indexes[i + 2] ?? 0) * 3;
    const ax = positions[a] ?? 0;
    const ay = positions[a + 1] ?? 0;
    const az = positions[a + 2] ?? 0;
    const bx = (positions[b] ?? 0) - ax;
    const by = (positions[b + 1] ?? 0) - ay;
    const bz = (positions[b + 2] ?? 0) - az;
    const cx = (positions[c] ?? 0) - ax;
    const cy = (positions[c + 1] ?? 0) - ay;
    const cz = (positions[c + 2] ?? 0) - az;
    // The cross product is left unnormalised: its length is twice the triangle's area, which gives
    // the weighting. Edges (1, 0, 0) and (0, 1, 0) yield (0, 0, 1); the opposite winding flips the
    // sign.
    const x = by * cz - bz * cy;
    const y = bz * cx - bx * cz;
    const z = bx * cy - by * cx;
    for (let vertex = 0; vertex < 3; vertex++) {
      const at = vertex === 0 ? a : vertex === 1 ? b : c;
      normals[at] = (normals[at] ?? 0) + x;
      normals[at + 1] = (normals[at + 1] ?? 0) + y;
      normals[at + 2] = (normals[at + 2] ?? 0) + z;
    }
  }
  for (let at = 0; at < normals.length; at += 3) {
    const x = normals[at] ?? 0;
    const y = normals[at + 1] ?? 0;
    const z = normals[at + 2] ?? 0;
    const length = Math.sqrt(x * x + y * y + z * z);
    // A vertex without triangles, or whose sums cancel, gets (0, 1, 0) instead of NaN from
    // dividing by zero.
    normals[at] = length > 0 ? x / length : 0;
    normals[at + 1] = length > 0 ? y / length : 1;
    normals[at + 2] = length > 0 ? z / length : 0;
  }
  return normals;
}
