// Decodes one bone's animation record: packed constants, or run-length encoded values for each axis.
import { assert } from '#core/checks.ts';
import type { SourceReader } from '../sourceReader.ts';
import type { SourceBone } from './modelData.ts';

export interface BonePose {
  readonly position: readonly number[];
  /** A quaternion: x, y, z, w. */
  readonly rotation: readonly number[];
}

/**
 * Bits of the record's second byte. The raw forms hold one value for all frames, the animated ones
 * a value that depends on the frame.
 */
const RAW_POSITION = 1;
const RAW_ROTATION_48 = 2;
const ANIMATED_POSITION = 4;
const ANIMATED_ROTATION = 8;
const ADDITIVE = 16;
const RAW_ROTATION_64 = 32;
const UNKNOWN_FLAGS = 64 | 128;
const MAX_RUNS = 10_000;
const INVALID_POSITION = 'Invalid compressed animation position';
const AXES = [0, 1, 2];

/** `spend` is charged one step for each run that is passed. */
export function readBoneFrame(
  mdl: SourceReader,
  record: number,
  bone: SourceBone,
  frame: number,
  spend: (steps: number) => void,
): BonePose {
  const flags = mdl.u8(record + 1);
  assert(!(flags & ADDITIVE), 'Additive bone animation requires Source blending');
  assert(!(flags & UNKNOWN_FLAGS), 'Unsupported animation compression flags');
  const data = record + 4;
  // Stored values are whole numbers relative to the bone's rest pose: with base 1, scale 0.01 and
  // a stored 50 the result is 1.5. An axis without a channel adds 0 and keeps its base.
  const animated = (offsets: number, base: readonly number[], scale: readonly number[]): number[] =>
    base.map((value, axis) => value + compressedValue(mdl, offsets, axis, frame, spend) * (scale[axis] ?? 0));

  // The rest pose applies if no flag is set. If several are set, the last assignment wins.
  let rotation = bone.quaternion;
  if (flags & RAW_ROTATION_48) rotation = quaternion(mdl, data, false);
  if (flags & RAW_ROTATION_64) rotation = quaternion(mdl, data, true);
  if (flags & ANIMATED_ROTATION)
    rotation = eulerQuaternion(animated(data, bone.rotation, bone.rotationScale));

  let position = bone.position;
  if (flags & RAW_POSITION) {
    // The constant position follows the packed rotation, so it starts 6 or 8 bytes later if there
    // is one.
    const start = data + (flags & RAW_ROTATION_48 ? 6 : 0) + (flags & RAW_ROTATION_64 ? 8 : 0);
    position = AXES.map((axis) => half(mdl.u16(start + axis * 2)));
  }
  if (flags & ANIMATED_POSITION) {
    // An animated rotation puts its three 16-bit offsets first, which moves the position's offsets
    // by 6 bytes.
    position = animated(data + (flags & ANIMATED_ROTATION ? 6 : 0), bone.position, bone.positionScale);
    // `fround` turns a number too large for a 32-bit float into Infinity, so such a position is
    // refused too.
    assert(position.map(Math.fround).every(Number.isFinite), INVALID_POSITION);
  }
  return { position, rotation };
}

/** An IEEE 754 half-precision float. */
function half(bits: number): number {
  const exponent = (bits >> 10) & 31;
  // Exponent 31 encodes infinity and NaN.
  assert(exponent < 31, INVALID_POSITION);
  const fraction = (bits & 1023) / 1024;
  // Exponent 0 has no implied leading 1. Otherwise 0x3c00 has exponent 15 and fraction 0, which is
  // 1, and 0xc000 is −2.
  const magnitude = exponent === 0 ? 2 ** -14 * fraction : 2 ** (exponent - 15) * (1 + fraction);
  return bits & 0x8000 ? -magnitude : magnitude;
}

/** A unit quaternion packed into 48 or 64 bits as x, y, z and the sign of w. */
function quaternion(mdl: SourceReader, offset: number, is64Bit: boolean): number[] {
  if (is64Bit) {
    const [low, high] = [mdl.u32(offset), mdl.u32(offset + 4)];
    // Three fields of 21 bits. The second straddles the words, with 11 bits from `low` and 10 from
    // `high`; the mask in the next step removes what belongs to its neighbours. Bit 31 of `high`
    // is the sign of w.
    const fields = [low, (low >>> 21) | (high << 11), high >>> 10];
    const xyz = fields.map((bits) => ((bits & 0x1fffff) - 1_048_576) / 1_048_576.5);
    return withW(xyz, high >>> 31);
  }
  const [a, b, c] = [mdl.u16(offset), mdl.u16(offset + 2), mdl.u16(offset + 4)];
  return withW([(a - 32_768) / 32_768, (b - 32_768) / 32_768, ((c & 0x7fff) - 16_384) / 16_384], c >> 15);
}

function withW(xyz: number[], signBit: number): number[] {
  // The length is 1, so x = 0.6 alone gives w = 0.8. The clamp prevents the root of a negative
  // number if x, y and z are already longer than 1.
  const w = Math.sqrt(Math.max(0, 1 - Math.hypot(...xyz) ** 2));
  return [...xyz, signBit ? -w : w];
}

/** Rotates about x, then y, then z. */
function eulerQuaternion([x = 0, y = 0, z = 0]: readonly number[]): number[] {
  const [sx, sy, sz] = [Math.sin(x / 2), Math.sin(y / 2), Math.sin(z / 2)];
  const [cx, cy, cz] = [Math.cos(x / 2), Math.cos(y / 2), Math.cos(z / 2)];
  return [
    sx * cy * cz - cx * sy * sz,
    cx * sy * cz + sx * cy * sz,
    cx * cy * sz - sx * sy * cz,
    cx * cy * cz + sx * sy * sz,
  ];
}

/** A run covers `total` frames and stores `valid` values; its remaining frames repeat the last value. */
function compressedValue(
  mdl: SourceReader,
  offsets: number,
  axis: number,
  frame: number,
  spend: (steps: number) => void,
): number {
  // Counts from the start of the three offsets, not from this axis's own entry. 0 means that the
  // axis is not animated.
  const offset = mdl.i16(offsets + axis * 2);
  if (offset === 0) return 0;
  assert(offset > 0, 'Invalid compressed animation channel');
  let run = offsets + offset;
  let remaining = frame;
  for (let walked = 0; walked < MAX_RUNS; walked++) {
    const lengths = mdl.u16(run);
    const [valid, total] = [lengths & 255, lengths >> 8];
    // At least one value must exist to be repeated, and this also makes `total` at least 1, so
    // each run passed brings the frame closer.
    assert(valid > 0 && valid <= total, 'Invalid animation run length');
    if (remaining < total) {
      const values = mdl.range(run + 2, valid * 2);
      // With 2 values for 5 frames, frames 1 to 4 of the run all read the second value.
      return mdl.i16(values + Math.min(remaining, valid - 1) * 2);
    }
    remaining -= total;
    // Each call walks from the first run again, so late frames cost more. `MAX_RUNS` bounds a
    // single walk; `spend` lets the caller add up many.
    spend(1);
    run += 2 + valid * 2;
  }
  throw new Error('Animation run length exceeds limit');
}
