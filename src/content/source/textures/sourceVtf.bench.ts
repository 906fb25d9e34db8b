// Decoding time of the largest texture, on random blocks.
import { randomBytes } from 'node:crypto';
import { report, time } from '#testing/bench/measure.ts';
import { vtfFile } from '#testing/source/vtfFile.ts';
import { decodeSourceVtf } from './sourceVtf.ts';

const file = vtfFile({ width: 1024, height: 1024, format: 15, mips: [randomBytes(1024 * 1024)] });
report(
  'decoding a 1024² DXT5 texture',
  time(() => decodeSourceVtf(file, { maxSize: 1024 })).median,
  'ms',
  30,
);
