import { assert } from '#core/checks.ts';

export const MIB = 1024 * 1024;
const MAX_STRING_BYTES = 1024;
const MAX_TABLE_COUNT = 20_000;

interface ReaderOptions {
  /** Larger files are refused. */
  readonly maxBytes?: number;
  /** The message for a read outside the file, for formats that have one of their own. */
  readonly truncated?: string;
}

/** Views a byte array or a raw buffer as bytes, without copying. Returns `undefined` for anything else. */
export function asBytes(input: unknown): Uint8Array | undefined {
  if (input instanceof Uint8Array) return input;
  return input instanceof ArrayBuffer ? new Uint8Array(input) : undefined;
}

/** Bounds-checked, little-endian random access to an untrusted file. Error messages begin with `label`. */
export class SourceReader {
  readonly bytes: Uint8Array;
  readonly label: string;
  readonly #view: DataView;
  readonly #truncated: string;

  constructor(bytes: unknown, label = 'Source model', options: ReaderOptions = {}) {
    const { maxBytes = 128 * MIB, truncated = `${label}: invalid or truncated file offset` } = options;
    assert(bytes instanceof Uint8Array && bytes.length <= maxBytes, `Invalid ${label} file`);
    this.bytes = bytes;
    this.label = label;
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
    this.#truncated = truncated;
  }

  get length(): number {
    return this.bytes.length;
  }

  /** Returns `offset` after checking that `length` bytes from there lie within the file. */
  range(offset: number, length: number): number {
    const whole = Number.isSafeInteger(offset) && Number.isSafeInteger(length);
    assert(whole && offset >= 0 && length >= 0 && offset + length <= this.bytes.length, this.#truncated);
    return offset;
  }

  /** A view into the file, not a copy. */
  slice(offset: number, length: number): Uint8Array {
    return this.bytes.subarray(this.range(offset, length), offset + length);
  }

  u8(offset: number): number {
    return this.#view.getUint8(this.range(offset, 1));
  }

  i16(offset: number): number {
    return this.#view.getInt16(this.range(offset, 2), true);
  }

  u16(offset: number): number {
    return this.#view.getUint16(this.range(offset, 2), true);
  }

  i32(offset: number): number {
    return this.#view.getInt32(this.range(offset, 4), true);
  }

  u32(offset: number): number {
    return this.#view.getUint32(this.range(offset, 4), true);
  }

  /** Exact within the range of safe integers. */
  i64(offset: number): number {
    return Number(this.#view.getBigInt64(this.range(offset, 8), true));
  }

  /** May return NaN or an infinity, unlike `f32`. */
  rawF32(offset: number): number {
    return this.#view.getFloat32(this.range(offset, 4), true);
  }

  f32(offset: number): number {
    const value = this.rawF32(offset);
    if (!Number.isFinite(value)) throw new Error(`${this.label}: non-finite model value`);
    return value;
  }

  /** `size` consecutive floats. */
  vector(offset: number, size = 3): number[] {
    const values: number[] = [];
    for (let i = 0; i < size; i++) values.push(this.f32(offset + i * 4));
    return values;
  }

  /** The length in bytes of the NUL-terminated string at `offset`, or -1 if it has no NUL within `maxBytes`. */
  stringLength(offset: number, maxBytes: number): number {
    return this.bytes.subarray(this.range(offset, 0), offset + maxBytes + 1).indexOf(0);
  }

  /** Decodes `length` bytes as UTF-8. */
  text(offset: number, length: number): string {
    return new TextDecoder().decode(this.slice(offset, length));
  }

  /** A NUL-terminated UTF-8 string of at most 1024 bytes. */
  string(offset: number): string {
    const length = this.stringLength(this.range(offset, 1), MAX_STRING_BYTES);
    assert(length >= 0, `${this.label}: invalid model string`);
    return this.text(offset, length);
  }

  /** Returns `offset` after checking a table's count against `max` and its extent against the file. */
  tableRange(offset: number, count: number, stride: number, max = MAX_TABLE_COUNT): number {
    assert(Number.isInteger(count) && count >= 0 && count <= max, `${this.label}: excessive table count`);
    return this.range(offset, count * stride);
  }

  /** The offsets of `count` records of `stride` bytes each. */
  table(offset: number, count: number, stride: number, max = MAX_TABLE_COUNT): number[] {
    this.tableRange(offset, count, stride, max);
    return Array.from({ length: count }, (_, i) => offset + i * stride);
  }
}
