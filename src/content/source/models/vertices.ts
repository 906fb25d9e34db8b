// The vertices of a VVD file, at its first level of detail.
import { assert, isWithin } from '#core/checks.ts';
import type { SourceReader } from '../sourceReader.ts';

export interface SourceVertices {
  /** In inches. */
  readonly positions: Float32Array;
  readonly normals: Float32Array;
  readonly uv: Float32Array;
  /** Four bone indices per vertex, and their weights, which sum to 1. */
  readonly joints: Uint16Array;
  readonly weights: Float32Array;
}

export const VERTEX_BYTES = 48;
export const MAX_VERTICES = 300_000;
const MAX_INFLUENCES = 3;

export function readVertices(vvd: SourceReader, boneCount: number): SourceVertices {
  const count = vvd.i32(16);
  assert(isWithin(count, 1, MAX_VERTICES), 'Model must have 1–300,000 vertices');
  const start = vvd.range(vvd.i32(56), count * VERTEX_BYTES);
  const order = vertexOrder(vvd, count);
  const vertices = {
    positions: new Float32Array(count * 3),
    normals: new Float32Array(count * 3),
    uv: new Float32Array(count * 2),
    joints: new Uint16Array(count * 4),
    weights: new Float32Array(count * 4),
  };
  for (const [i, stored] of order.entries()) {
    const record = start + stored * VERTEX_BYTES;
    vertices.positions.set(vvd.vector(record + 16), i * 3);
    vertices.normals.set(vvd.vector(record + 28), i * 3);
    vertices.uv.set(vvd.vector(record + 40, 2), i * 2);
    const influences = readInfluences(vvd, record, boneCount);
    vertices.joints.set([...influences.keys()], i * 4);
    vertices.weights.set([...influences.values()], i * 4);
  }
  return vertices;
}

/** The stored index of each vertex. Files with several levels of detail reorder their vertices through fixup runs. */
function vertexOrder(vvd: SourceReader, count: number): Uint32Array {
  const fixups = vvd.table(vvd.i32(52), vvd.i32(48), 12);
  const runs = fixups.map((fixup) => ({ first: vvd.i32(fixup + 4), length: vvd.i32(fixup + 8) }));
  if (runs.length === 0) runs.push({ first: 0, length: count });
  for (const { first, length } of runs) {
    assert(first >= 0 && length >= 0 && first + length <= count, 'Invalid VVD fixup range');
  }
  assert(runs.reduce((sum, run) => sum + run.length, 0) === count, 'VVD LOD0 fixups do not cover the model');
  const order = new Uint32Array(count);
  let next = 0;
  for (const { first, length } of runs) for (let k = 0; k < length; k++) order[next++] = first + k;
  return order;
}

/** Normalised weights by bone. A bone that is listed twice is merged, because glTF forbids repeated joints. */
function readInfluences(vvd: SourceReader, record: number, boneCount: number): Map<number, number> {
  const count = vvd.u8(record + 15);
  assert(count <= MAX_INFLUENCES, 'Unsupported VVD skin influence count');
  const weights = new Map<number, number>();
  let sum = 0;
  for (let k = 0; k < count; k++) {
    const bone = vvd.u8(record + 12 + k);
    const weight = vvd.f32(record + k * 4);
    assert(bone < boneCount && isWithin(weight, 0, Math.fround(1.001)), 'Invalid VVD bone weight');
    weights.set(bone, (weights.get(bone) ?? 0) + weight);
    sum += weight;
  }
  if (sum === 0) return weights.set(count > 0 ? vvd.u8(record + 12) : 0, 1);
  for (const [bone, weight] of weights) weights.set(bone, weight / sum);
  return weights;
}
