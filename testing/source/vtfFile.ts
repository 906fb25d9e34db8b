import { ByteWriter } from './byteWriter.ts';

export interface VtfOptions {
  readonly minor?: number;
  readonly width?: number;
  readonly height?: number;
  readonly format?: number;
  readonly frames?: number;
  /** Adds a 16 × 16 DXT1 thumbnail. */
  readonly thumbnail?: boolean;
  /** The data of each mip level with all its frames, smallest level first. */
  readonly mips?: readonly ArrayLike<number>[];
}

/** Builds a VTF texture; by default one red RGBA pixel. */
export function vtfFile(options: VtfOptions = {}): Uint8Array<ArrayBuffer> {
  const { minor = 2, width = 1, height = 1, format = 0, frames = 1, mips = [[255, 0, 0, 255]] } = options;
  const file = new ByteWriter();
  const headerSize = minor >= 3 ? 88 : minor === 2 ? 80 : 64;
  file.reserve(headerSize);
  file.i32(0, 0x00465456, 7, minor, headerSize).i16(16, width, height).i16(24, frames);
  file.i32(52, format).u8(56, mips.length).i32(57, -1);
  if (minor >= 2) file.i16(63, 1);
  if (options.thumbnail) file.i32(57, 13).u8(61, 16, 16).reserve(128);
  if (minor >= 3) file.i32(68, 1).i32(80, 0x30, file.length);
  for (const mip of mips) file.append(mip);
  return file.bytes();
}
