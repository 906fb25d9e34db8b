// A face's material: texinfo → texdata → string table → name.
import { assert } from '#core/checks.ts';
import { isReservedKey } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type BspFile, decodeText, readCoordinate } from './bspFile.ts';

export interface FaceMaterial {
  readonly name: string;
  /** False for sky, no-draw and tool surfaces. */
  readonly visible: boolean;
  /** The texture coordinates of a model-space vertex, with v pointing up. */
  uvOf(vertex: Vector3Tuple): [u: number, v: number];
}

/** Surface flags: 2D sky, sky and no-draw. */
const INVISIBLE_FLAGS = 0x2 | 0x4 | 0x80;
const MAX_NAME_BYTES = 1024;

/** Returns a cached lookup by texinfo index. */
export function faceMaterials(bsp: BspFile): (texinfo: number) => FaceMaterial {
  const cache = new Map<number, FaceMaterial>();
  return (texinfo) => {
    const material = cache.get(texinfo) ?? readMaterial(bsp, texinfo);
    cache.set(texinfo, material);
    return material;
  };
}

function readMaterial(bsp: BspFile, index: number): FaceMaterial {
  const { file } = bsp;
  const texinfo = bsp.texinfo.at(index);
  const texdata = bsp.texdata.at(file.i32(texinfo + 68));
  const name = readName(bsp.stringData, file.i32(bsp.stringTable.at(file.i32(texdata + 12))));
  /** Reads a texture vector, and returns the projection onto it in texture repeats. */
  function projection(offset: number, texels: number) {
    const [x = 0, y = 0, z = 0, shift = 0] = [0, 4, 8, 12].map((at) => readCoordinate(file, offset + at));
    return (p: Vector3Tuple) => (x * p[0] + y * p[1] + z * p[2] + shift) / Math.max(1, texels);
  }
  const s = projection(texinfo, file.i32(texdata + 16));
  const t = projection(texinfo + 16, file.i32(texdata + 20));
  return {
    // Names become keys of the document's material table. The long form names the same file.
    name: isReservedKey(name) ? `materials/${name}` : name || 'unnamed',
    visible: (file.i32(texinfo + 64) & INVISIBLE_FLAGS) === 0 && !/^tools\//i.test(name),
    uvOf: (vertex) => [s(vertex), 1 - t(vertex)],
  };
}

function readName(strings: Uint8Array, offset: number): string {
  assert(offset >= 0 && offset < strings.length, 'Invalid BSP material string');
  const window = strings.subarray(offset, offset + MAX_NAME_BYTES + 1);
  const length = window.includes(0) ? window.indexOf(0) : window.length;
  assert(length <= MAX_NAME_BYTES, 'BSP material name too long');
  return decodeText(window.subarray(0, length));
}

/** A muted preview colour from the FNV-1a hash of a material's name. */
export function materialColor(name: string): number {
  let hash = 2166136261;
  for (let i = 0; i < name.length; i++) hash = Math.imul(hash ^ name.charCodeAt(i), 16777619) >>> 0;
  const channel = (shift: number): number => 110 + ((hash >>> shift) % 65);
  return (channel(0) << 16) | (channel(8) << 8) | channel(16);
}
