// The triangles of one mesh of a VTX file: strip groups, each with a vertex table, an index table and strips.
import { assert, workLimit } from '#core/checks.ts';
import type { SourceReader } from '../sourceReader.ts';
import { childTable } from './modelData.ts';
import { MAX_VERTICES } from './vertices.ts';

/** Record sizes in bytes. The extended layout appends topology fields to both records. */
export const CLASSIC_LAYOUT = { group: 25, strip: 27 };
export const EXTENDED_LAYOUT = { group: 33, strip: 35 };
export type StripLayout = typeof CLASSIC_LAYOUT;

const MAX_MESH_INDICES = 2_000_000;
/** More 32-bit indices than this can't fit a model of 40 MiB. */
const MAX_MODEL_INDICES = 10 * 1024 * 1024;
const TOO_MANY_INDICES = 'Model has too many triangle indices';
const GROUP_VERTEX_BYTES = 9;
const TRIANGLE_LIST = 1;
const TRIANGLE_STRIP = 2;

/**
 * Returns a function that reads a mesh's vertex indices, front faces counter-clockwise. `base` is the mesh's first
 * vertex. Records may overlap, so the work of all calls is limited together.
 */
export function triangleReader(vtx: SourceReader, layout: StripLayout, vertexCount: number) {
  const spend = workLimit(MAX_MODEL_INDICES, TOO_MANY_INDICES);

  function readGroup(group: number, base: number, indices: number[]): void {
    const [groupVertices, groupIndices] = [vtx.i32(group), vtx.i32(group + 8)];
    const vertexTable = group + vtx.i32(group + 4);
    const indexTable = group + vtx.i32(group + 12);
    vtx.tableRange(vertexTable, groupVertices, GROUP_VERTEX_BYTES, MAX_VERTICES);
    vtx.tableRange(indexTable, groupIndices, 2, MAX_MESH_INDICES);

    function vertexAt(position: number): number {
      assert(position >= 0 && position < groupIndices, 'Invalid VTX triangle index');
      const entry = vtx.u16(indexTable + position * 2);
      assert(entry < groupVertices, 'Invalid VTX vertex reference');
      const vertex = base + vtx.u16(vertexTable + entry * GROUP_VERTEX_BYTES + 4);
      assert(vertex >= 0 && vertex < vertexCount, 'VTX vertex outside VVD geometry');
      return vertex;
    }

    spend(1);
    for (const strip of childTable(vtx, group, 16, layout.strip, 20_000)) {
      const [count, first] = [vtx.i32(strip), vtx.i32(strip + 4)];
      assert(count >= 0 && first >= 0 && first + count <= groupIndices, 'Invalid VTX strip range');
      spend(1 + count);
      appendStrip(vtx.u8(strip + 18), count, (k) => vertexAt(first + k), indices);
      assert(indices.length <= MAX_MESH_INDICES, TOO_MANY_INDICES);
    }
  }

  return (mesh: number, base: number): Uint32Array => {
    const indices: number[] = [];
    for (const group of childTable(vtx, mesh, 0, layout.group, 2048)) readGroup(group, base, indices);
    return Uint32Array.from(indices);
  };
}

/** Appends a strip's triangles with their winding reversed: the stored front faces run clockwise. */
function appendStrip(flags: number, count: number, corner: (k: number) => number, indices: number[]): void {
  if (flags & TRIANGLE_LIST) {
    assert(count % 3 === 0, 'Incomplete VTX triangle');
    for (let k = 0; k < count; k += 3) indices.push(corner(k), corner(k + 2), corner(k + 1));
    return;
  }
  assert(flags & TRIANGLE_STRIP, 'Unsupported VTX strip topology');
  for (let k = 2; k < count; k++) {
    const odd = k % 2;
    const [a, b, c] = [corner(k - 2 + odd), corner(k - 1 - odd), corner(k)];
    if (a !== b && b !== c && a !== c) indices.push(a, c, b);
  }
}
