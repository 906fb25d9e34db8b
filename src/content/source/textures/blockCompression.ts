// S3TC block decompression: DXT1, DXT3 and DXT5 (BC1 to BC3). A block holds 4 × 4 texels.

export type BlockFormat = 'DXT1' | 'DXT3' | 'DXT5';

export const blockBytes = (format: BlockFormat): number => (format === 'DXT1' ? 8 : 16);

/** Expand the low 5 or 6 bits to 8, rounding to nearest. */
export const expand5 = (bits: number): number => (((bits & 31) * 255 + 15) / 31) | 0;
export const expand6 = (bits: number): number => (((bits & 63) * 255 + 31) / 63) | 0;

/** Texels are handled as little-endian words, so that their bytes are R, G, B, A. */
const OPAQUE = 0xff << 24;

/** Returns RGBA pixels. `data` must hold every block of the image. */
export function decodeBlocks(
  format: BlockFormat,
  data: Uint8Array,
  width: number,
  height: number,
): Uint8Array {
  const blocks = new DataView(data.buffer, data.byteOffset, data.length);
  const texels = new Int32Array(width * height);
  const colors = new Int32Array(4);
  const alphas = new Int32Array(8);
  const stride = blockBytes(format);
  let block = 0;
  for (let top = 0; top < height; top += 4) {
    const rows = Math.min(4, height - top);
    for (let left = 0; left < width; left += 4, block += stride) {
      const columns = Math.min(4, width - left);
      const colorPart = block + stride - 8;
      colorPalette(blocks.getUint16(colorPart, true), blocks.getUint16(colorPart + 2, true), format, colors);
      if (format === 'DXT5') alphaPalette(blocks.getUint8(block), blocks.getUint8(block + 1), alphas);
      for (let row = 0; row < rows; row++) {
        const colorBits = blocks.getUint8(colorPart + 4 + row);
        const alphaBits = rowAlphaBits(format, blocks, block, row);
        const start = (top + row) * width + left;
        for (let column = 0; column < columns; column++) {
          let texel = colors[(colorBits >> (column * 2)) & 3] ?? 0;
          if (format === 'DXT5') texel |= alphas[(alphaBits >> (column * 3)) & 7] ?? 0;
          else if (format === 'DXT3') texel |= (((alphaBits >> (column * 4)) & 15) * 17) << 24;
          texels[start + column] = texel;
        }
      }
    }
  }
  return new Uint8Array(texels.buffer);
}

/** The alpha bits of one row of a block: four values of 4 bits (DXT3) or four indices of 3 bits (DXT5). */
function rowAlphaBits(format: BlockFormat, blocks: DataView, block: number, row: number): number {
  if (format === 'DXT1') return 0;
  if (format === 'DXT3') return blocks.getUint16(block + row * 2, true);
  const bit = row * 12;
  return blocks.getUint16(block + 2 + (bit >> 3), true) >> (bit & 7);
}

/** Fills a block's four colours. Their alpha is left 0 in formats that store alpha separately. */
function colorPalette(word0: number, word1: number, format: BlockFormat, colors: Int32Array): void {
  const alpha = format === 'DXT1' ? OPAQUE : 0;
  const color0 = expandColor(word0);
  const color1 = expandColor(word1);
  const fourColors = word0 > word1 || format !== 'DXT1';
  colors[0] = color0 | alpha;
  colors[1] = color1 | alpha;
  colors[2] = (fourColors ? twoThirds(color0, color1) : halfway(color0, color1)) | alpha;
  colors[3] = fourColors ? twoThirds(color1, color0) | alpha : 0;
}

const expandColor = (word: number): number =>
  expand5(word >> 11) | (expand6(word >> 5) << 8) | (expand5(word) << 16);

/** Per channel, (2 × near + far) / 3, rounded. */
function twoThirds(near: number, far: number): number {
  let color = 0;
  for (let shift = 0; shift < 24; shift += 8) {
    color |= ((2 * ((near >> shift) & 255) + ((far >> shift) & 255) + 1) / 3) << shift;
  }
  return color;
}

/** Per channel, the mean, rounded up. */
const halfway = (a: number, b: number): number => (a | b) - (((a ^ b) >> 1) & 0x7f7f7f);

/** Fills a DXT5 block's eight alpha values, shifted into the top byte. */
function alphaPalette(alpha0: number, alpha1: number, alphas: Int32Array): void {
  const steps = alpha0 > alpha1 ? 7 : 5;
  alphas[0] = alpha0 << 24;
  alphas[1] = alpha1 << 24;
  alphas[6] = 0;
  alphas[7] = OPAQUE;
  for (let k = 1; k < steps; k++) {
    alphas[k + 1] = (((steps - k) * alpha0 + k * alpha1 + (steps >> 1)) / steps) << 24;
  }
}
