import { MAX_GLB_BYTES } from '#content/definitions/selfContainedGlb.ts';
import { assert } from '#core/checks.ts';

const COMPONENTS = { SCALAR: 1, VEC2: 2, VEC3: 3, VEC4: 4, MAT4: 16 };
type AccessorData = Float32Array | Uint32Array | Uint16Array;

const componentType = (data: AccessorData): number =>
  data instanceof Float32Array ? 5126 : data instanceof Uint32Array ? 5125 : 5123;
const alignedTo4 = (length: number): number => Math.ceil(length / 4) * 4;

/** "glTF", "JSON" and "BIN". */
const GLB_MAGIC = 0x46546c67;
const JSON_CHUNK = 0x4e4f534a;
const BIN_CHUNK = 0x004e4942;
const SPACE = 0x20;

/** Collects buffer views and accessors, and packs them with a glTF description into a GLB file. */
export class GlbBuilder {
  readonly #views: { bytes: Uint8Array; byteOffset: number }[] = [];
  readonly #accessors: object[] = [];
  #length = 0;

  /** Returns the index of the new buffer view. */
  view(data: ArrayBufferView): number {
    const bytes = new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
    this.#views.push({ bytes, byteOffset: this.#length });
    this.#length += alignedTo4(bytes.length);
    assert(this.#length <= MAX_GLB_BYTES, 'Converted model exceeds the 40 MiB model limit');
    return this.#views.length - 1;
  }

  /** Returns the index of the new accessor, which has a buffer view of its own. */
  accessor(data: AccessorData, type: keyof typeof COMPONENTS, { withBounds = false } = {}): number {
    this.#accessors.push({
      bufferView: this.view(data),
      componentType: componentType(data),
      count: data.length / COMPONENTS[type],
      type,
      ...(withBounds && bounds(data, COMPONENTS[type])),
    });
    return this.#accessors.length - 1;
  }

  /** The members of the description that lay out the binary chunk. */
  layout(): object {
    return {
      buffers: [{ byteLength: this.#length }],
      bufferViews: this.#views.map(({ bytes, byteOffset }) => ({
        buffer: 0,
        byteOffset,
        byteLength: bytes.length,
      })),
      accessors: this.#accessors,
    };
  }

  /** Empty lists are left out of the description, because glTF forbids them. */
  pack(description: object): ArrayBuffer {
    const text = JSON.stringify(description, (_, value) =>
      Array.isArray(value) && value.length === 0 ? undefined : value,
    );
    const json = new TextEncoder().encode(text);
    const jsonLength = alignedTo4(json.length);
    const binStart = 28 + jsonLength;
    assert(binStart + this.#length <= MAX_GLB_BYTES, 'Converted GLB exceeds 40 MiB');

    const file = new Uint8Array(binStart + this.#length);
    const words = new Uint32Array(file.buffer);
    words.set([GLB_MAGIC, 2, file.length, jsonLength, JSON_CHUNK]);
    file.fill(SPACE, 20, 20 + jsonLength).set(json, 20);
    words.set([this.#length, BIN_CHUNK], binStart / 4 - 2);
    for (const { bytes, byteOffset } of this.#views) file.set(bytes, binStart + byteOffset);
    return file.buffer;
  }
}

function bounds(data: AccessorData, components: number): { min: number[]; max: number[] } {
  const min = [...data.subarray(0, components)];
  const max = [...min];
  data.forEach((value, i) => {
    const component = i % components;
    min[component] = Math.min(min[component] ?? value, value);
    max[component] = Math.max(max[component] ?? value, value);
  });
  return { min, max };
}
