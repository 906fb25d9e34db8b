// Decoder for VTF textures, versions 7.0 to 7.5: the first frame of one mip level of a flat 2D texture.
import { assert, isWithin } from '#core/checks.ts';
import { asBytes, MIB, SourceReader } from '../sourceReader.ts';
import { decodeImage, imageBytes } from './imageFormats.ts';

/**
 * `width` and `height` belong to the decoded level and may be smaller than the source size.
 * `format` is the number stored in the file, although the pixels are converted to RGBA.
 */
export interface DecodedTexture {
  readonly width: number;
  readonly height: number;
  /** RGBA, in rows from the top. */
  readonly pixels: Uint8Array;
  /** The size of the largest mip level. */
  readonly sourceWidth: number;
  readonly sourceHeight: number;
  readonly format: number;
}

const SIGNATURE = 0x00465456;
const MIN_HEADER_BYTES = 64;
const RESOURCE_TABLE_OFFSET = 80;
const MAX_RESOURCES = 32;
const IMAGE_RESOURCE_TAG = 0x30;
/**
 * A flag in the top byte of an entry's first word, above the 24-bit tag.
 */
const RESOURCE_IS_INLINE = 0x02;
const NORMAL_MAP = 0x80;
const ENVIRONMENT_MAP = 0x4000;

/** Decodes the largest stored mip level whose longer side is at most `maxSize` pixels. */
export function decodeSourceVtf(
  input: Uint8Array | ArrayBuffer,
  { maxSize = 512 }: { maxSize?: number } = {},
): DecodedTexture {
  const bytes = asBytes(input);
  assert(
    bytes &&
      isWithin(bytes.length, MIN_HEADER_BYTES, 32 * MIB) &&
      Number.isInteger(maxSize) &&
      isWithin(maxSize, 1, 1024),
    'Invalid VTF input or decode size',
  );
  const file = new SourceReader(bytes, 'VTF', { truncated: 'Truncated VTF mip data' });
  const { minor, headerSize, sourceWidth, sourceHeight, frames, format, mipCount } = readHeader(file);

  // Mip levels are stored smallest first.
  let offset = minor >= 3 ? imageResource(file, headerSize) : headerSize + thumbnailBytes(file);
  let chosen: { offset: number; width: number; height: number } | undefined;
  // Levels grow as `mip` falls, so the last one that fits is the largest. For a 4 × 2 texture with
  // three levels and a limit of 3, 1 × 1 is chosen, then replaced by 2 × 1, and 4 × 2 is passed
  // over.
  for (let mip = mipCount - 1; mip >= 0; mip--) {
    const width = Math.max(1, sourceWidth >> mip);
    // Without the floor of 1, the short side of a 4 × 2 texture would become 0 at level 2.
    const height = Math.max(1, sourceHeight >> mip);
    // All frames of a level are stored together, so the next level starts after the last of them.
    const size = imageBytes(format, width, height) * frames;
    // Levels that are too large to choose are checked too, so a file cut short in its largest
    // level is refused.
    file.range(offset, size);
    if (Math.max(width, height) <= maxSize) chosen = { offset, width, height };
    offset += size;
  }
  assert(chosen, 'VTF needs a stored mip within the selected decode-size limit');

  const { width, height } = chosen;
  // One frame's size, without the factor `frames`, selects the first frame.
  const data = file.slice(chosen.offset, imageBytes(format, width, height));
  return {
    width,
    height,
    pixels: decodeImage(format, data, width, height),
    sourceWidth,
    sourceHeight,
    format,
  };
}

/**
 * Relies on the caller having checked for 64 bytes, which covers the fixed fields read here.
 */
function readHeader(file: SourceReader) {
  const minor = file.u32(8);
  assert(file.u32(0) === SIGNATURE && file.u32(4) === 7 && minor <= 5, 'Unsupported VTF header/version');
  // The depth field occupies bytes 63 and 64, so from version 7.2 a file of exactly 64 bytes is
  // too short.
  assert(minor < 2 || file.length > MIN_HEADER_BYTES, 'Truncated VTF depth header');
  const header = {
    minor,
    headerSize: file.u32(12),
    sourceWidth: file.u16(16),
    sourceHeight: file.u16(18),
    frames: file.u16(24),
    format: file.u32(52),
    mipCount: file.u8(56),
  };
  const depth = minor < 2 ? 1 : file.u16(63);
  // The limits fit together: a side of 8192 halves 13 times to reach 1, which makes 14 levels.
  assert(
    isWithin(header.headerSize, MIN_HEADER_BYTES, file.length) &&
      isWithin(header.sourceWidth, 1, 8192) &&
      isWithin(header.sourceHeight, 1, 8192) &&
      isWithin(header.frames, 1, 256) &&
      isWithin(header.mipCount, 1, 14) &&
      depth === 1 &&
      !(file.u32(20) & (NORMAL_MAP | ENVIRONMENT_MAP)),
    'Unsupported VTF dimensions, cubemap or normal map',
  );
  return header;
}

/** Before version 7.3, a thumbnail lies between the header and the mip levels. */
function thumbnailBytes(file: SourceReader): number {
  const [width, height] = [file.u8(61), file.u8(62)];
  // A zero side means no thumbnail, and its format number is then not looked up.
  return width && height ? imageBytes(file.u32(57), width, height) : 0;
}

/** From version 7.3, a resource table holds the offset of the mip levels. */
function imageResource(file: SourceReader, headerSize: number): number {
  assert(headerSize >= RESOURCE_TABLE_OFFSET, 'Truncated VTF resource header');
  const count = file.u32(68);
  // The whole table must lie inside the header: one entry needs a header of at least 80 + 8 = 88
  // bytes.
  assert(
    count <= MAX_RESOURCES && RESOURCE_TABLE_OFFSET + count * 8 <= headerSize,
    'Invalid VTF resource table',
  );
  // Stays 0 when no entry matches, which the final check refuses because the header has at least
  // 80 bytes.
  let offset = 0;
  for (const entry of file.table(RESOURCE_TABLE_OFFSET, count, 8)) {
    if ((file.u32(entry) & 0xffffff) !== IMAGE_RESOURCE_TAG) continue;
    // The second word is used as an offset below, so an entry flagged as inline cannot be
    // accepted.
    assert(!(file.u8(entry + 3) & RESOURCE_IS_INLINE), 'Invalid inline VTF image resource');
    offset = file.u32(entry + 4);
  }
  // Only the lower bound is checked here. The caller's `range` calls check the end of each level.
  assert(offset >= headerSize, 'VTF image resource missing');
  return offset;
}
