// Builds a Source model's vertex file (VVD) and triangle file (VTX).
import { ByteWriter } from './byteWriter.ts';

export interface VertexFixture {
  readonly position: readonly number[];
  readonly normal?: readonly number[];
  /** Bone and weight. */
  readonly influences?: readonly (readonly [number, number])[];
}

export interface StripFixture {
  readonly indices: readonly number[];
  /** 1 for a triangle list (the default), 2 for a triangle strip. */
  readonly flags?: number;
}

export interface MeshFixture {
  readonly material?: number;
  readonly firstVertex?: number;
  readonly groups: readonly (readonly StripFixture[])[];
}

export function vvdFile(
  vertices: readonly VertexFixture[],
  fixups: readonly (readonly [number, number])[],
  checksum: number,
): Uint8Array {
  const vvd = new ByteWriter();
  vvd.i32(vvd.reserve(64), 0x56534449, 4, checksum, 1, vertices.length);
  for (const run of fixups) vvd.i32(vvd.reserve(12), 0, ...run);
  vvd.i32(48, fixups.length, 64, vvd.length);
  for (const { position, normal = [1, 0, 0], influences = [] } of vertices) {
    const at = vvd.reserve(48);
    for (const [k, [bone, weight]] of influences.entries()) vvd.f32(at + k * 4, weight).u8(at + 12 + k, bone);
    vvd.u8(at + 15, influences.length).f32(at + 16, ...position, ...normal, 0.25, 0.75);
  }
  return vvd.bytes();
}

/** One body part, whose first variant holds the meshes. */
export function vtxFile(
  meshes: readonly MeshFixture[],
  variants: number,
  extended: boolean,
  checksum: number,
) {
  const vtx = new ByteWriter();
  vtx.i32(vtx.reserve(36), 7).i32(16, checksum).i32(28, 1, 36);

  /** Appends a table, stores its count and relative offset in `record`, and returns its first record. */
  function children(record: number, field: number, count: number, stride: number): number {
    vtx.i32(record + field, count, vtx.length - record);
    return vtx.reserve(count * stride);
  }

  const [groupBytes, stripBytes] = extended ? [33, 35] : [25, 27];
  const lod = children(children(vtx.reserve(8), 0, variants, 8), 0, 1, 12);
  const meshTable = children(lod, 0, meshes.length, 9);
  for (const [m, { groups }] of meshes.entries()) {
    const groupTable = children(meshTable + m * 9, 0, groups.length, groupBytes);
    for (const [g, strips] of groups.entries()) {
      const group = groupTable + g * groupBytes;
      const indices = strips.flatMap((strip) => strip.indices);
      // Descending, so that a group's vertex numbers differ from the mesh's.
      const vertices = [...new Set(indices)].sort((a, b) => b - a);
      const vertexTable = children(group, 0, vertices.length, 9);
      for (const [v, vertex] of vertices.entries()) vtx.i16(vertexTable + v * 9 + 4, vertex);
      vtx.i16(children(group, 8, indices.length, 2), ...indices.map((index) => vertices.indexOf(index)));
      let at = children(group, 16, strips.length, stripBytes);
      let first = 0;
      for (const strip of strips) {
        vtx.i32(at, strip.indices.length, first).u8(at + 18, strip.flags ?? 1);
        at += stripBytes;
        first += strip.indices.length;
      }
    }
  }
  return vtx.bytes();
}
