/*
 * Checks `decodeSourceVtf` on small textures built by `vtfFile`, with expected pixels written out
 * by hand. The first tests cover pixel formats through `decode`, which stores a single mip level.
 * `mipmapped` then supplies a file with three levels and two frames, used both for choosing a
 * level and, with one edit at a time, for the refusals. Damaged files come last.
 */
import { expect, it, test } from 'vitest';
import { type ByteWriter, patched } from '#testing/source/byteWriter.ts';
import { fuzz } from '#testing/source/fuzz.ts';
import { vtfFile } from '#testing/source/vtfFile.ts';
import { decodeSourceVtf } from './sourceVtf.ts';

const decode = (format: number, data: number[], width = 1, height = 1): number[] => [
  ...decodeSourceVtf(vtfFile({ format, width, height, mips: [data] })).pixels,
];
const alphas = (pixels: number[]): number[] => pixels.filter((_, i) => i % 4 === 3);

// For RGB565 the stored word is 0x041f: the low five bits are 31, giving red 255, and the middle
// six are 32, giving green 130.
test.each([
  ['RGBA8888', 0, [1, 2, 3, 4], [1, 2, 3, 4]],
  ['ABGR8888', 1, [1, 2, 3, 4], [4, 3, 2, 1]],
  ['RGB888', 2, [1, 2, 3], [1, 2, 3, 255]],
  ['BGR888', 3, [1, 2, 3], [3, 2, 1, 255]],
  ['RGB565', 4, [0x1f, 0x04], [255, 130, 0, 255]],
  ['I8', 5, [9], [9, 9, 9, 255]],
  ['IA88', 6, [9, 4], [9, 9, 9, 4]],
  ['A8', 8, [9], [255, 255, 255, 9]],
  ['ARGB8888', 11, [1, 2, 3, 4], [4, 1, 2, 3]],
  ['BGRA8888', 12, [1, 2, 3, 4], [3, 2, 1, 4]],
  ['BGRX8888', 16, [1, 2, 3, 4], [3, 2, 1, 255]],
])('decodes %s', (_, format, stored, rgba) => {
  // Two equal pixels show that the decoder steps by the format's pixel size.
  expect(decode(format, [...stored, ...stored], 2)).toEqual([...rgba, ...rgba]);
});

it('decodes both modes of DXT1, cropping blocks at the edge', () => {
  const [red, blue] = [
    [0x00, 0xf8],
    [0x1f, 0x00],
  ];
  // Each byte is a row, with the leftmost texel in the lowest two bits. The first row picks
  // colours 0 and 1, the second 2 and 3.
  const indices = [0b0100, 0b1110, 0, 0];
  expect(decode(13, [...red, ...blue, ...indices], 2, 2)).toEqual([
    255, 0, 0, 255, 0, 0, 255, 255, 170, 0, 85, 255, 85, 0, 170, 255,
  ]);
  // With the smaller colour word first, index 2 is the mean and index 3 is transparent black. The
  // slice drops the first row.
  expect(decode(20, [...blue, ...red, ...indices], 2, 2).slice(8)).toEqual([128, 0, 128, 255, 0, 0, 0, 0]);
});

it('decodes the alpha of DXT3 and DXT5', () => {
  // All indices are 3. Although the first word is smaller, these formats still use four colours,
  // so the result is (2 × 255 + 0) / 3 = 170.
  const color = [0, 0, 255, 255, 255, 255, 255, 255];
  expect(decode(14, [0x8f, 0, 0, 0, 0, 0, 0, 0, ...color], 2)).toEqual([
    170, 170, 170, 255, 170, 170, 170, 136,
  ]);
  // Every three bytes pack the indices 0 to 7, three bits each from the lowest up, so two rows
  // show the whole palette.
  const ramp = [0x88, 0xc6, 0xfa, 0x88, 0xc6, 0xfa];
  const eight = [255, 0, 219, 182, 146, 109, 73, 36];
  // With the first alpha smaller, only four values are interpolated, the first being 255 / 5 = 51.
  // Indices 6 and 7 are fixed at 0 and 255.
  const six = [0, 255, 51, 102, 153, 204, 0, 255];
  expect(alphas(decode(15, [255, 0, ...ramp, ...color], 4, 4))).toEqual([...eight, ...eight]);
  expect(alphas(decode(15, [0, 255, ...ramp, ...color], 4, 4))).toEqual([...six, ...six]);
});

/** Two frames of a 4 × 2 grey texture; the first frame of a level holds the level's width. */
const mipmapped = (minor: number) =>
  vtfFile({
    minor,
    width: 4,
    height: 2,
    format: 5,
    frames: 2,
    thumbnail: true,
    mips: [
      [1, 0],
      [2, 2, 0, 0],
      [...Array(8).fill(4), ...Array(8).fill(0)],
    ],
  });

test.each([0, 1, 2, 3, 5])('version 7.%i: takes the first frame of the largest level that fits', (minor) => {
  const { pixels, ...size } = decodeSourceVtf(mipmapped(minor).buffer, { maxSize: 3 });
  expect(size).toEqual({ width: 2, height: 1, sourceWidth: 4, sourceHeight: 2, format: 5 });
  // Grey 2 identifies the level of width 2 and its first frame, since the second frame holds
  // zeros.
  expect([...pixels]).toEqual([2, 2, 2, 255, 2, 2, 2, 255]);
});

// Each edit breaks one field of a valid 7.4 file. The shortened file loses a byte of the 4 × 2
// level, which is refused although the limit of 2 would select a smaller level.
test.each<[string, (file: ByteWriter) => unknown]>([
  ['Unsupported VTF header/version', (file) => file.i32(8, 6)],
  ['Unsupported VTF dimensions, cubemap or normal map', (file) => file.i32(20, 0x80)],
  ['Unsupported VTF dimensions, cubemap or normal map', (file) => file.i32(20, 0x4000)],
  ['Unsupported VTF dimensions, cubemap or normal map', (file) => file.i16(63, 2)],
  ['Truncated VTF resource header', (file) => file.i32(12, 72)],
  ['Invalid VTF resource table', (file) => file.i32(68, 2)],
  ['Invalid inline VTF image resource', (file) => file.u8(83, 2)],
  ['VTF image resource missing', (file) => file.u8(80, 1)],
  ['Unsupported VTF image format 7', (file) => file.i32(52, 7)],
  ['Truncated VTF mip data', (file) => file.length--],
  ['VTF needs a stored mip within the selected decode-size limit', (file) => file.u8(56, 1)],
  ['Truncated VTF depth header', (file) => Object.assign(file, { length: 64 })],
  ['Invalid VTF input or decode size', (file) => Object.assign(file, { length: 63 })],
])('refuses a file: %s', (message, edit) => {
  expect(() => decodeSourceVtf(patched(mipmapped(4), edit), { maxSize: 2 })).toThrow(message);
});

// The two versions cover both ways of finding the mip levels: after the thumbnail and through the
// resource table.
test.each([1, 4])('version 7.%i: decodes or refuses damaged files', async (minor) => {
  const mips = [new Uint8Array(16), new Uint8Array(64)];
  const file = vtfFile({ minor, width: 8, height: 8, format: 15, mips });
  expect(await fuzz(file, 2000, decodeSourceVtf)).toBeGreaterThan(0);
});
