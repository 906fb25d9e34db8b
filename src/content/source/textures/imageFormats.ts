// The image formats of VTF files, by format number.
import { assert } from '#core/checks.ts';
import { type BlockFormat, blockBytes, decodeBlocks, expand5, expand6 } from './blockCompression.ts';

/** In place of a byte index: the channel is not stored and is always 255. */
const FULL = -1;

/** For red, green, blue and alpha, the index of the byte within a pixel. */
type Channels = readonly [number, number, number, number];
type ImageFormat = { readonly bytes: number; readonly channels: Channels | 'RGB565' } | BlockFormat;

const FORMATS: Readonly<Record<number, ImageFormat>> = {
  0: { bytes: 4, channels: [0, 1, 2, 3] }, // RGBA8888
  1: { bytes: 4, channels: [3, 2, 1, 0] }, // ABGR8888
  2: { bytes: 3, channels: [0, 1, 2, FULL] }, // RGB888
  3: { bytes: 3, channels: [2, 1, 0, FULL] }, // BGR888
  4: { bytes: 2, channels: 'RGB565' },
  5: { bytes: 1, channels: [0, 0, 0, FULL] }, // I8
  6: { bytes: 2, channels: [0, 0, 0, 1] }, // IA88
  8: { bytes: 1, channels: [FULL, FULL, FULL, 0] }, // A8
  11: { bytes: 4, channels: [3, 0, 1, 2] }, // ARGB8888: despite its name, stored as G, B, A, R
  12: { bytes: 4, channels: [2, 1, 0, 3] }, // BGRA8888
  13: 'DXT1',
  14: 'DXT3',
  15: 'DXT5',
  16: { bytes: 4, channels: [2, 1, 0, FULL] }, // BGRX8888
  20: 'DXT1', // DXT1_ONEBITALPHA
};

function imageFormat(number: number): ImageFormat {
  const format = FORMATS[number];
  assert(format, `Unsupported VTF image format ${number}`);
  return format;
}

export function imageBytes(formatNumber: number, width: number, height: number): number {
  const format = imageFormat(formatNumber);
  if (typeof format !== 'string') return width * height * format.bytes;
  return Math.ceil(width / 4) * Math.ceil(height / 4) * blockBytes(format);
}

/** Returns RGBA pixels. `data` must hold `imageBytes` bytes. */
export function decodeImage(
  formatNumber: number,
  data: Uint8Array,
  width: number,
  height: number,
): Uint8Array {
  const format = imageFormat(formatNumber);
  if (typeof format === 'string') return decodeBlocks(format, data, width, height);
  const pixels = new Uint8Array(width * height * 4).fill(255);
  if (format.channels === 'RGB565') unpackRgb565(data, pixels);
  else swizzle(data, format.bytes, format.channels, pixels);
  return pixels;
}

function swizzle(data: Uint8Array, stride: number, channels: Channels, pixels: Uint8Array): void {
  for (const [channel, index] of channels.entries()) {
    if (index === FULL) continue;
    for (let from = index, to = channel; to < pixels.length; from += stride, to += 4) {
      pixels[to] = data[from] ?? 0;
    }
  }
}

/** Red lies in the low bits here, unlike in the colour words of DXT blocks. */
function unpackRgb565(data: Uint8Array, pixels: Uint8Array): void {
  for (let from = 0, to = 0; to < pixels.length; from += 2, to += 4) {
    const word = (data[from] ?? 0) | ((data[from + 1] ?? 0) << 8);
    pixels[to] = expand5(word);
    pixels[to + 1] = expand6(word >> 5);
    pixels[to + 2] = expand5(word >> 11);
  }
}
