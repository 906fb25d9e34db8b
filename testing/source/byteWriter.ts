/** A growing little-endian buffer for building binary fixtures. Writers take an offset and return `this`. */
export class ByteWriter {
  #buffer = Buffer.alloc(1024);
  length = 0;

  /** Appends `size` zero bytes and returns their offset. */
  reserve(size: number): number {
    const offset = this.length;
    this.length += size;
    if (this.length > this.#buffer.length) this.#buffer = Buffer.concat([this.#buffer], this.length * 2);
    return offset;
  }

  /** Appends bytes, or a NUL-terminated string, and returns their offset. */
  append(data: ArrayLike<number> | string): number {
    const bytes = typeof data === 'string' ? Buffer.from(`${data}\0`) : data;
    const offset = this.reserve(bytes.length);
    this.#buffer.set(bytes, offset);
    return offset;
  }

  u8(offset: number, ...values: number[]): this {
    this.#buffer.set(values, offset);
    return this;
  }

  i16(offset: number, ...values: number[]): this {
    for (const [i, value] of values.entries()) this.#buffer.writeUInt16LE(value & 0xffff, offset + i * 2);
    return this;
  }

  i32(offset: number, ...values: number[]): this {
    for (const [i, value] of values.entries()) this.#buffer.writeInt32LE(value | 0, offset + i * 4);
    return this;
  }

  f32(offset: number, ...values: number[]): this {
    for (const [i, value] of values.entries()) this.#buffer.writeFloatLE(value, offset + i * 4);
    return this;
  }

  bytes(): Uint8Array<ArrayBuffer> {
    return new Uint8Array(this.#buffer.subarray(0, this.length));
  }
}

/** Returns a copy of `bytes`, changed by `edit`. */
export function patched(bytes: Uint8Array, edit: (file: ByteWriter) => unknown): Uint8Array<ArrayBuffer> {
  const file = new ByteWriter();
  file.append(bytes);
  edit(file);
  return file.bytes();
}
