// Decodes glTF accessors into typed arrays.
import type { GltfAccessor, GltfFile } from './gltfFile.ts';

type TypedArray = Float32Array | Uint8Array | Uint16Array | Uint32Array | Int8Array | Int16Array;

interface ComponentType {
  List: new (buffer: ArrayBufferLike, offset: number, length: number) => TypedArray;
  bytes: number;
  /** The divisor for normalized integers. */
  maxValue: number;
}

/**
 * The keys are the `componentType` numbers of the file. The 1 for floats is never used as a
 * divisor, since `floatsOf` returns them before it normalizes.
 */
const componentTypes = new Map<number, ComponentType>([
  [5120, { List: Int8Array, bytes: 1, maxValue: 127 }],
  [5121, { List: Uint8Array, bytes: 1, maxValue: 255 }],
  [5122, { List: Int16Array, bytes: 2, maxValue: 32767 }],
  [5123, { List: Uint16Array, bytes: 2, maxValue: 65535 }],
  [5125, { List: Uint32Array, bytes: 4, maxValue: 4294967295 }],
  [5126, { List: Float32Array, bytes: 4, maxValue: 1 }],
]);

/**
 * Matrix types are left out, so `floatsOf` rejects them like any other mismatch.
 */
const itemSizes = new Map([
  ['SCALAR', 1],
  ['VEC2', 2],
  ['VEC3', 3],
  ['VEC4', 4],
]);

/** An accessor's values as floats, `size` per element. May be a view of the file, so don't mutate it. */
export function floatsOf(file: GltfFile, accessorIndex: number, size: number): Float32Array {
  const accessor = accessorOf(file, accessorIndex);
  if (itemSizes.get(accessor.type) !== size) {
    throw new Error(`Accessor ${accessorIndex} holds ${accessor.type} where ${size} numbers belong`);
  }
  const { maxValue } = typeOf(accessor.componentType);
  const raw = rawValues(file, accessor, size);
  // Floats are returned without copying, and may therefore share memory with the file's buffer.
  if (raw instanceof Float32Array) return raw;
  const floats = Float32Array.from(raw);
  // Maps integers to 0…1 or -1…1. Signed types reach one step further down than up: for bytes 127
  // gives 1, but -128 / 127 is about -1.008 and is raised to -1.
  if (accessor.normalized)
    for (let at = 0; at < floats.length; at++) floats[at] = Math.max((floats[at] ?? 0) / maxValue, -1);
  return floats;
}

/** An accessor's values as vertex indices. */
export function indicesOf(file: GltfFile, accessorIndex: number): TypedArray {
  // Indices keep their integer type, and the accessor's `type` isn't checked: one number per
  // element is assumed.
  return rawValues(file, accessorOf(file, accessorIndex), 1);
}

function accessorOf({ description }: GltfFile, accessorIndex: number): GltfAccessor {
  const accessor = description.accessors?.[accessorIndex];
  if (!accessor) throw new Error(`The file has no accessor ${accessorIndex}`);
  return accessor;
}

function typeOf(componentType: number): ComponentType {
  const type = componentTypes.get(componentType);
  if (!type) throw new Error(`The file has numbers of an unknown type ${componentType}`);
  return type;
}

/**
 * Reads the base values, then overwrites single elements if the accessor is sparse. Without a
 * buffer view the base is all zeros, as a new `ArrayBuffer` is.
 */
function rawValues(file: GltfFile, accessor: GltfAccessor, size: number): TypedArray {
  const { count, componentType, bufferView, byteOffset, sparse } = accessor;
  const values =
    bufferView === undefined
      ? listOf(componentType, new ArrayBuffer(count * size * typeOf(componentType).bytes), 0, count * size)
      : viewValues(file, bufferView, byteOffset, componentType, count, size);
  if (!sparse) return values;
  // `values` may be a view of the file, which other accessors can share, so the changes go into a
  // copy.
  const changed = values.slice();
  const at = viewValues(
    file,
    sparse.indices.bufferView,
    sparse.indices.byteOffset,
    sparse.indices.componentType,
    sparse.count,
    1,
  );
  const to = viewValues(
    file,
    sparse.values.bufferView,
    sparse.values.byteOffset,
    componentType,
    sparse.count,
    size,
  );
  // `at` holds element numbers, not offsets into the list: with a size of 3, a change to element 5
  // is written from number 15 on.
  for (let n = 0; n < sparse.count; n++)
    changed.set(to.subarray(n * size, (n + 1) * size), (at[n] ?? 0) * size);
  return changed;
}

/**
 * Returns a view of the buffer where the elements are tightly packed and aligned, and a packed
 * copy otherwise.
 */
function viewValues(
  { description, buffers }: GltfFile,
  viewIndex: number,
  byteOffset: number | undefined,
  componentType: number,
  count: number,
  size: number,
): TypedArray {
  const view = description.bufferViews?.[viewIndex];
  const buffer = view && buffers[view.buffer];
  if (!buffer) throw new Error(`The file has no buffer view ${viewIndex}`);
  const { bytes } = typeOf(componentType);
  const itemBytes = bytes * size;
  const stride = view.byteStride ?? itemBytes;
  const start = (view.byteOffset ?? 0) + (byteOffset ?? 0);
  // The last element needs only its own bytes, not a whole stride: ten elements of 12 bytes with a
  // stride of 16 end at 9 × 16 + 12 = 156, not 160.
  if (count > 0 && start + stride * (count - 1) + itemBytes > buffer.byteLength)
    throw new Error('The file is cut short');
  // The buffer may itself be a part of a larger `ArrayBuffer`, such as the binary chunk of a GLB,
  // so its own offset counts too.
  const from = buffer.byteOffset + start;
  // A typed array's constructor throws if its offset isn't a multiple of its element size.
  if (stride === itemBytes && from % bytes === 0)
    return listOf(componentType, buffer.buffer, from, count * size);

  // Drops the gaps between interleaved elements. The new buffer starts at 0, which is aligned for
  // every type.
  const packed = new Uint8Array(count * itemBytes);
  for (let n = 0; n < count; n++) {
    packed.set(buffer.subarray(start + n * stride, start + n * stride + itemBytes), n * itemBytes);
  }
  return listOf(componentType, packed.buffer, 0, count * size);
}

const listOf = (componentType: number, buffer: ArrayBufferLike, offset: number, length: number): TypedArray =>
  new (typeOf(componentType).List)(buffer, offset, length);
