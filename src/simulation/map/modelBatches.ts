// Static batching of library models: one mesh per map tile, material and shadow class.
import { LARGE_CHUNK_RADIUS } from '#scene/mapChunks.ts';
import { type Caster, omitShortShadows } from '#scene/shortShadows.ts';
import type { ModelPart } from '#scene/staticModels/staticModel.ts';
import { BufferAttribute, BufferGeometry, type Material, Mesh } from '#scene/three.ts';
import type { ChunkUserData, ModelTransform } from './mapRecord.ts';

interface PlacedPart extends ModelTransform {
  part: ModelPart;
  /** The height of the model's top above the terrain. */
  top: number;
}

/** The parts of buildings, or of foliage, that share a material within one tile. */
export interface ModelBatch {
  material: Material;
  foliage: boolean;
  tileI: number;
  tileJ: number;
  items: PlacedPart[];
  verts: number;
  idx: number;
}

/**
 * Merges the batches of 2 by 2 tiles that share a material. Small batches are never merged with large ones, which would
 * make them all cast shadows.
 */
export function modelMeshes(batches: Iterable<ModelBatch>): Mesh[] {
  const groups = new Map<
    string,
    { material: Material; foliage: boolean; large: boolean; pieces: Merged[] }
  >();
  for (const batch of batches) {
    const { material, foliage, tileI, tileJ } = batch;
    const piece = merged(batch);
    // Trees are few in a tile, but their shade is seen from afar.
    const large = foliage || (geometryOf(piece).boundingSphere?.radius ?? 0) >= LARGE_CHUNK_RADIUS;
    const key = `${Math.floor(tileI / 2)},${Math.floor(tileJ / 2)},${material.uuid},${foliage},${large}`;
    const group = groups.get(key);
    if (group) group.pieces.push(piece);
    else groups.set(key, { material, foliage, large, pieces: [piece] });
  }
  return Array.from(groups.values(), ({ material, foliage, large, pieces }) => {
    const whole = joined(pieces);
    const mesh = new Mesh(geometryOf(whole), material);
    omitShortShadows(mesh, whole.casters);
    mesh.castShadow = true;
    mesh.receiveShadow = true;
    Object.assign(mesh.userData as ChunkUserData, { largeChunkShadow: large, foliage });
    return mesh;
  });
}

interface Merged {
  position: Float32Array;
  normal: Float32Array;
  uv: Float32Array;
  index: Uint16Array | Uint32Array;
  /** Of each model, in the order of `index`. */
  casters: Caster[];
}

const emptyMerged = (vertices: number, indices: number): Merged => ({
  position: new Float32Array(vertices * 3),
  normal: new Float32Array(vertices * 3),
  uv: new Float32Array(vertices * 2),
  index: vertices <= 65535 ? new Uint16Array(indices) : new Uint32Array(indices),
  casters: [],
});

function merged({ items, verts, idx }: ModelBatch): Merged {
  const out = emptyMerged(verts, idx);
  let vertex = 0;
  let corner = 0;
  for (const { part, x, y, z, c, s, scale, top } of items) {
    const { position, normal, uv, index } = part;
    const first = vertex * 3;
    const kc = scale * c;
    const ks = scale * s;
    for (let at = 0; at < position.length; at += 3) {
      const px = position[at] ?? 0;
      const pz = position[at + 2] ?? 0;
      out.position[first + at] = x + px * kc + pz * ks;
      out.position[first + at + 1] = y + scale * (position[at + 1] ?? 0);
      out.position[first + at + 2] = z - px * ks + pz * kc;
      const nx = normal[at] ?? 0;
      const nz = normal[at + 2] ?? 0;
      out.normal[first + at] = nx * c + nz * s;
      out.normal[first + at + 1] = normal[at + 1] ?? 0;
      out.normal[first + at + 2] = nz * c - nx * s;
    }
    out.uv.set(uv, vertex * 2);
    for (let at = 0; at < index.length; at++) out.index[corner + at] = (index[at] ?? 0) + vertex;
    out.casters.push({ height: top, corners: index.length });
    vertex += position.length / 3;
    corner += index.length;
  }
  return out;
}

/** Puts the tallest models first, for `omitShortShadows`. */
function joined(pieces: readonly Merged[]): Merged {
  const vertices = pieces.reduce((sum, { position }) => sum + position.length / 3, 0);
  const out = emptyMerged(
    vertices,
    pieces.reduce((sum, { index }) => sum + index.length, 0),
  );
  const models: { caster: Caster; index: Merged['index']; vertex: number }[] = [];
  let vertex = 0;
  for (const { position, normal, uv, index, casters } of pieces) {
    out.position.set(position, vertex * 3);
    out.normal.set(normal, vertex * 3);
    out.uv.set(uv, vertex * 2);
    let corner = 0;
    for (const caster of casters) {
      models.push({ caster, index: index.subarray(corner, corner + caster.corners), vertex });
      corner += caster.corners;
    }
    vertex += position.length / 3;
  }
  models.sort((a, b) => b.caster.height - a.caster.height);
  let corner = 0;
  for (const { caster, index, vertex } of models) {
    for (const each of index) out.index[corner++] = each + vertex;
    out.casters.push(caster);
  }
  return out;
}

function geometryOf({ position, normal, uv, index }: Merged): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setAttribute('normal', new BufferAttribute(normal, 3));
  geometry.setAttribute('uv', new BufferAttribute(uv, 2));
  geometry.setIndex(new BufferAttribute(index, 1));
  geometry.computeBoundingSphere();
  return geometry;
}
