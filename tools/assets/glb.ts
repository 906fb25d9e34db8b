/*
 * Turns a Shape into a binary glTF file held in memory. encodeGlb makes one primitive and one
 * material for each surface that has triangles, and its inner store function appends number arrays
 * to a shared binary buffer while recording the buffer view and accessor that describe them. The
 * JSON is assembled after the store calls, because it needs their finished lists and the total
 * length. glbContainer then packs the JSON and the binary data into one file behind a header.
 */
import type { Shape } from './geometry/shape.ts';
import type { Surface } from './palette/colors.ts';

const SURFACES: Readonly<Record<Surface, { name: string; roughness: number }>> = {
  matte: { name: 'matte', roughness: 0.85 },
  // The game recognises this name: it makes the material glossy and may light its faces at night.
  window: { name: 'window', roughness: 0.35 },
  // And this one: it glows with an object's light.
  bulb: { name: 'bulb', roughness: 0.35 },
  // And this one: it turns when an object is switched.
  lever: { name: 'lever', roughness: 0.85 },
};

const FLOAT = 5126;
const UNSIGNED_SHORT = 5123;
const UNSIGNED_INT = 5125;
const ARRAY_BUFFER = 34962;
const ELEMENT_ARRAY_BUFFER = 34963;

/** Encodes a binary glTF with one mesh, textured by the external palette image. */
export function encodeGlb(name: string, shape: Shape, metresPerUnit: number, palette: string): Uint8Array {
  const views: object[] = [];
  const accessors: object[] = [];
  const chunks: Uint8Array[] = [];
  let length = 0;

  const store = (
    values: readonly number[],
    type: 'SCALAR' | 'VEC2' | 'VEC3',
    ArrayType: typeof Float32Array | typeof Uint16Array | typeof Uint32Array,
    bounds = false,
  ): number => {
    const array = ArrayType.from(values);
    const size = type === 'VEC3' ? 3 : type === 'VEC2' ? 2 : 1;
    // Reads the converted array, not the source numbers, so that the bounds match the stored
    // values after rounding to 32 bits.
    const bound = (pick: (...numbers: number[]) => number) =>
      Array.from({ length: size }, (_, axis) => {
        let found = array[axis] ?? 0;
        for (let i = axis; i < array.length; i += size) found = pick(found, array[i] ?? 0);
        return found;
      });
    const target = type === 'SCALAR' ? ELEMENT_ARRAY_BUFFER : ARRAY_BUFFER;
    views.push({ buffer: 0, byteOffset: length, byteLength: array.byteLength, target });
    const componentType =
      ArrayType === Float32Array ? FLOAT : ArrayType === Uint16Array ? UNSIGNED_SHORT : UNSIGNED_INT;
    accessors.push({
      bufferView: views.length - 1,
      componentType,
      count: array.length / size,
      type,
      ...(bounds ? { min: bound(Math.min), max: bound(Math.max) } : {}),
    });
    // The view keeps the unpadded size while the running offset grows by the padded one: three
    // 16-bit indices take 6 bytes but move `length` on by 8, so the next view starts on a multiple
    // of 4, as float data requires.
    const padded = new Uint8Array(Math.ceil(array.byteLength / 4) * 4);
    padded.set(new Uint8Array(array.buffer));
    chunks.push(padded);
    length += padded.length;
    return accessors.length - 1;
  };

  // Filtered once and reused for the materials below, so a primitive's position in this list is
  // also its material index.
  const used = [...shape.surfaces].filter(([, { index }]) => index.length > 0);
  // With 65,535 vertices the highest index is 65,534, which fits 16 bits and avoids 65,535, a
  // value glTF reserves; one more vertex switches to 32-bit indices.
  const primitives = used.map(([, { position, normal, uv, index }], material) => ({
    attributes: {
      POSITION: store(
        position.map((metres) => metres / metresPerUnit),
        'VEC3',
        Float32Array,
        true,
      ),
      NORMAL: store(normal, 'VEC3', Float32Array),
      TEXCOORD_0: store(uv, 'VEC2', Float32Array),
    },
    indices: store(index, 'SCALAR', position.length / 3 > 65_535 ? Uint32Array : Uint16Array),
    material,
  }));
  const json = {
    asset: { version: '2.0' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ name, mesh: 0 }],
    meshes: [{ name, primitives }],
    materials: used.map(([surface]) => ({
      name: SURFACES[surface].name,
      pbrMetallicRoughness: {
        baseColorTexture: { index: 0 },
        metallicFactor: 0,
        roughnessFactor: SURFACES[surface].roughness,
      },
    })),
    textures: [{ source: 0, sampler: 0 }],
    // No mipmaps: they would blend neighbouring palette colours.
    samplers: [{ magFilter: 9729, minFilter: 9729, wrapS: 33071, wrapT: 33071 }],
    images: [{ uri: palette }],
    accessors,
    bufferViews: views,
    buffers: [{ byteLength: length }],
  };
  return glbContainer(Buffer.from(JSON.stringify(json)), Buffer.concat(chunks));
}

export function glbContainer(json: Buffer, binary: Buffer): Uint8Array {
  // The size written counts the padding but not the 8 header bytes: 10 bytes of data give a size
  // of 12 and a 20-byte chunk. JSON is padded with spaces, so it still parses.
  const chunk = (type: string, data: Buffer, filler: number): Buffer => {
    const size = Math.ceil(data.length / 4) * 4;
    const bytes = Buffer.alloc(8 + size, filler);
    bytes.writeUInt32LE(size, 0);
    bytes.write(type, 4, 'latin1');
    data.copy(bytes, 8);
    return bytes;
  };
  const chunks = [chunk('JSON', json, 0x20), chunk('BIN\0', binary, 0)];
  const header = Buffer.alloc(12);
  header.write('glTF', 0, 'latin1');
  header.writeUInt32LE(2, 4);
  header.writeUInt32LE(12 + chunks.reduce((sum, { length }) => sum + length, 0), 8);
  return Buffer.concat([header, ...chunks]);
}
