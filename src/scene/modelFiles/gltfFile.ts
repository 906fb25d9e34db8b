// A glTF file opened just far enough to read what it holds: its description and its bytes.
import { isRecord } from '#core/plainData.ts';
import { meshoptDecoder } from '../meshoptDecoder.ts';

/** The members of a glTF description that geometry, materials and textures need. */
interface GltfDescription {
  /**
   * Plain numbers that refer to something, here and in the types below, are indices into the
   * arrays of this description.
   */
  scene?: number;
  scenes?: { nodes?: number[] }[];
  nodes?: GltfNode[];
  meshes?: { primitives: GltfPrimitive[] }[];
  materials?: GltfMaterial[];
  textures?: GltfTexture[];
  samplers?: GltfSampler[];
  images?: { uri?: string; bufferView?: number; mimeType?: string }[];
  accessors?: GltfAccessor[];
  bufferViews?: GltfBufferView[];
  buffers?: GltfBuffer[];
  extensionsRequired?: string[];
  extras?: unknown;
}

interface GltfBuffer {
  uri?: string;
  byteLength: number;
  /** A fallback holds unpacked what other buffers hold packed, and may be missing. */
  extensions?: { EXT_meshopt_compression?: { fallback?: boolean } };
}

interface GltfTexture {
  source?: number;
  sampler?: number;
  extensions?: { KHR_texture_basisu?: { source: number } };
}

/** WebGL's own numbers. */
export interface GltfSampler {
  minFilter?: number;
  wrapS?: number;
  wrapT?: number;
}

export interface GltfNode {
  mesh?: number;
  children?: number[];
  matrix?: number[];
  translation?: [number, number, number];
  rotation?: [number, number, number, number];
  scale?: [number, number, number];
}

export interface GltfPrimitive {
  /**
   * Maps an attribute's name, such as `POSITION`, to the index of its accessor.
   */
  attributes: Record<string, number>;
  indices?: number;
  material?: number;
  mode?: number;
}

interface GltfMaterial {
  name?: string;
  pbrMetallicRoughness?: {
    baseColorFactor?: [number, number, number, number];
    baseColorTexture?: { index: number; texCoord?: number };
  };
}

export interface GltfAccessor {
  bufferView?: number;
  byteOffset?: number;
  componentType: number;
  normalized?: boolean;
  count: number;
  type: string;
  /**
   * Replaces `count` elements: `indices` tells which ones, `values` holds their new content in the
   * accessor's own component type.
   */
  sparse?: {
    count: number;
    indices: { bufferView: number; byteOffset?: number; componentType: number };
    values: { bufferView: number; byteOffset?: number };
  };
}

interface GltfBufferView {
  buffer: number;
  byteOffset?: number;
  byteLength: number;
  byteStride?: number;
  extensions?: { EXT_meshopt_compression?: PackedView };
}

/** Where the bytes of a buffer view lie packed. */
interface PackedView {
  buffer: number;
  byteOffset?: number;
  byteLength: number;
  byteStride: number;
  count: number;
  mode: string;
  filter?: string;
}

/**
 * `openGltf` appends a buffer for each view it unpacks, so `buffers` can be longer than
 * `description.buffers`. The views in the description already point to the unpacked data.
 */
export interface GltfFile {
  description: GltfDescription;
  buffers: Uint8Array[];
}

const GLB_MAGIC = 0x46546c67;
const JSON_CHUNK = 0x4e4f534a;
const BINARY_CHUNK = 0x004e4942;

const text = new TextDecoder();

/** Opens a binary or a plain glTF file. `readBeside` fetches the buffers that a plain one keeps beside it. */
export async function openGltf(
  bytes: Uint8Array,
  readBeside: (uri: string) => Promise<Uint8Array>,
): Promise<GltfFile> {
  const { json, binary } = chunksOf(bytes);
  const description = describe(json);
  // `Promise.all` keeps the order, so each buffer stays at the index by which the views refer to
  // it.
  const buffers = await Promise.all(
    (description.buffers ?? []).map(async ({ uri, byteLength, extensions }, number) => {
      // An empty array holds the fallback's place; leaving it out would shift the indices of later
      // buffers.
      if (extensions?.EXT_meshopt_compression?.fallback) return new Uint8Array();
      // A buffer without a URI lies in the binary chunk of a GLB. A plain file has no such chunk,
      // so there the next check throws.
      const buffer = uri === undefined ? binary : await readBeside(uri);
      // Longer is fine, since the binary chunk may end in padding.
      if (!buffer || buffer.byteLength < byteLength)
        throw new Error(`The file lacks a part of buffer ${number}`);
      return buffer;
    }),
  );
  const file = { description, buffers };
  // Runs only once all buffers are there, since a packed view may lie in any of them.
  await Promise.all((description.bufferViews ?? []).map((view) => unpack(file, view)));
  return file;
}

/** Gives a packed buffer view a buffer of its own. */
async function unpack({ buffers }: GltfFile, view: GltfBufferView): Promise<void> {
  const packed = view.extensions?.EXT_meshopt_compression;
  if (!packed) return;
  const { buffer, byteOffset = 0, byteLength, count, byteStride, mode, filter } = packed;
  // If the buffer doesn't exist, the decoder gets no bytes.
  const bytes = buffers[buffer]?.subarray(byteOffset, byteOffset + byteLength) ?? new Uint8Array();
  const unpacked = await meshoptDecoder.decodeGltfBufferAsync(count, byteStride, bytes, mode, filter);
  // `push` returns the new length: with three buffers before, it returns 4 and the view gets index
  // 3. Views are unpacked concurrently, so the index must come from the push itself and not from a
  // length read before the `await`.
  view.buffer = buffers.push(unpacked) - 1;
  // The old offset belonged to the buffer the view referred to before; the unpacked data starts at
  // 0.
  view.byteOffset = 0;
}

function chunksOf(bytes: Uint8Array): { json: Uint8Array; binary?: Uint8Array } {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // Twenty bytes are the 12-byte file header and the 8-byte head of the first chunk. Anything
  // shorter or without the magic number is taken for a plain file, and `describe` rejects it if it
  // isn't JSON.
  if (bytes.byteLength < 20 || view.getUint32(0, true) !== GLB_MAGIC) return { json: bytes };
  const version = view.getUint32(4, true);
  if (version !== 2) throw new Error(`The file has glTF version ${version}, and only version 2 can be read`);
  if (view.getUint32(8, true) > bytes.byteLength) throw new Error('The file is cut short');
  let json: Uint8Array | undefined;
  let binary: Uint8Array | undefined;
  // Each chunk has a length, a type and then its bytes: a first chunk of 100 bytes starts at 12,
  // so the next one starts at 120. Chunks of other types are skipped, and of each known type the
  // first one counts.
  for (let at = 12; at + 8 <= bytes.byteLength; ) {
    const length = view.getUint32(at, true);
    const type = view.getUint32(at + 4, true);
    const chunk = bytes.subarray(at + 8, at + 8 + length);
    if (type === JSON_CHUNK) json ??= chunk;
    else if (type === BINARY_CHUNK) binary ??= chunk;
    at += 8 + length;
  }
  if (!json) throw new Error('The file has no description of its content');
  return { json, binary };
}

function describe(json: Uint8Array): GltfDescription {
  let description: unknown;
  try {
    description = JSON.parse(text.decode(json));
  } catch {
    throw new Error('The file is no glTF model');
  }
  // Valid JSON isn't enough: a glTF description must have an `asset` object. The members beyond
  // that are not checked here, so readers must allow for missing ones.
  if (!isRecord(description) || !isRecord(description.asset)) throw new Error('The file is no glTF model');
  return description;
}
