// Joins an MDL's body parts with the VVD's vertices and the VTX's triangles.
import { assert } from '#core/checks.ts';
import { SourceReader } from '../sourceReader.ts';
import { childTable, headerTable, recordString, type SourceModelData } from './modelData.ts';
import { CLASSIC_LAYOUT, EXTENDED_LAYOUT, type StripLayout, triangleReader } from './triangles.ts';
import { readVertices, type SourceVertices, VERTEX_BYTES } from './vertices.ts';

/**
 * The triangles of one mesh. The indices point into the vertex arrays of the whole model, not into
 * a range of the mesh's own.
 */
interface SourcePrimitive {
  readonly material: number;
  readonly indices: Uint32Array;
}

/** The first variant of each body part, at the first level of detail. */
export interface SourceModelGeometry extends SourceVertices {
  /**
   * Meshes without triangles are left out, so a position in this list is not a mesh number.
   */
  readonly primitives: readonly SourcePrimitive[];
  /** The number of variants of each body part. */
  readonly variants: readonly { readonly name: string; readonly count: number }[];
}

/**
 * Pairs the two halves of a mesh: the MDL knows its material and vertices, the VTX its triangles.
 */
interface Mesh {
  readonly material: number;
  /**
   * Counted from the start of the model's whole vertex list.
   */
  readonly firstVertex: number;
  /** The mesh's record in the VTX file. */
  readonly record: number;
}

/** "IDSV". */
const VVD_MAGIC = 0x56534449;
const MAX_VARIANTS = 128;

export function sourceGeometry(
  model: SourceModelData,
  vvdBytes: Uint8Array,
  vtxBytes: Uint8Array,
): SourceModelGeometry {
  const vvd = new SourceReader(vvdBytes, 'VVD');
  const vtx = new SourceReader(vtxBytes, 'VTX');
  // A shared checksum ties the three files together. Without this check, files of different builds
  // could join into garbled geometry.
  assert(
    vvd.u32(0) === VVD_MAGIC && vvd.i32(4) === 4 && vvd.u32(8) === model.checksum,
    'VVD geometry version/checksum does not match the model',
  );
  assert(
    vtx.i32(0) === 7 && vtx.u32(16) === model.checksum,
    'VTX geometry version/checksum does not match the model',
  );
  // Vertices come first, because the triangle reader checks each index against their number.
  const vertices = readVertices(vvd, model.bones.length);
  const parts = bodyParts(model.reader, vtx);
  const meshes = parts.flatMap((part) => part.meshes);

  // The reader is created inside the callback, so a second attempt starts with a fresh work limit
  // and no leftovers of the first.
  const primitives = withStripLayout(model.version, (layout) => {
    const read = triangleReader(vtx, layout, vertices.positions.length / 3);
    return meshes.map(({ material, record, firstVertex }) => ({
      material,
      indices: read(record, firstVertex),
    }));
  }).filter(({ indices }) => indices.length > 0);
  assert(primitives.length > 0, 'Model default body selection has no visible geometry');
  return { ...vertices, primitives, variants: parts.map(({ name, count }) => ({ name, count })) };
}

/**
 * A VTX file doesn't state its record layout. Models of version 49 usually have the extended one, but not those of
 * every compiler, so the classic one is tried before the first error is reported.
 */
function withStripLayout<T>(version: number, read: (layout: StripLayout) => T): T {
  if (version < 49) return read(CLASSIC_LAYOUT);
  try {
    return read(EXTENDED_LAYOUT);
  } catch (error) {
    // If both layouts fail, the error of the extended one is reported, as it is the likelier
    // layout for this version.
    try {
      return read(CLASSIC_LAYOUT);
    } catch {
      throw error;
    }
  }
}

function bodyParts(mdl: SourceReader, vtx: SourceReader): { name: string; count: number; meshes: Mesh[] }[] {
  const parts = headerTable(mdl, 'bodyParts');
  assert(vtx.i32(28) === parts.length, 'VTX body parts do not match the model');
  const vtxParts = vtx.tableRange(vtx.i32(32), parts.length, 8);
  // Both files list body parts, variants and meshes in the same order, so records are paired by
  // index alone. Equal counts are checked at each level for that reason.
  return parts.map((part, i) => {
    const models = mdl.table(part + mdl.i32(part + 12), mdl.i32(part + 4), 148, MAX_VARIANTS);
    const vtxModels = childTable(vtx, vtxParts + i * 8, 0, 8, MAX_VARIANTS);
    assert(models.length === vtxModels.length, 'VTX body variants do not match the model');
    // A part with no variants yields no meshes but still appears in `variants`, with a count of 0.
    const [[model], [vtxModel]] = [models, vtxModels];
    return {
      name: recordString(mdl, part),
      count: models.length,
      meshes: model === undefined || vtxModel === undefined ? [] : modelMeshes(mdl, model, vtx, vtxModel),
    };
  });
}

function modelMeshes(mdl: SourceReader, model: number, vtx: SourceReader, vtxModel: number): Mesh[] {
  const meshes = childTable(mdl, model, 72, 116, 512);
  // The MDL stores the start in bytes: 96 / 48 is vertex 2, while 100 is refused because it falls
  // inside a record.
  const firstVertex = mdl.i32(model + 84) / VERTEX_BYTES;
  assert(Number.isInteger(firstVertex), 'Invalid model vertex start');
  // Offsets in these records are relative to the record that holds them. Only the first level of
  // detail is followed.
  const lod = vtxModel + vtx.i32(vtxModel + 4);
  assert(vtx.i32(vtxModel) >= 1 && vtx.i32(lod) === meshes.length, 'Missing VTX LOD0');
  const vtxMeshes = vtx.tableRange(lod + vtx.i32(lod + 4), meshes.length, 9);
  return meshes.map((mesh, i) => ({
    material: mdl.i32(mesh),
    firstVertex: firstVertex + mdl.i32(mesh + 12),
    record: vtxMeshes + i * 9,
  }));
}
