import { expect, it } from 'vitest';
import { decodeVoiceFrame, encodeVoiceFrame, VOICE_BYTES } from './voiceFrames.ts';

const pcm = new Uint8Array(VOICE_BYTES);
pcm.set([0x00, 0x80, 0xff, 0x7f]);
const frame = (gain = 0.5, x = 1) => encodeVoiceFrame(0x01020304, true, gain, [x, 2, -3], pcm);

it('packs a relay frame without alignment, and reads it from a view of a larger buffer', () => {
  expect(Buffer.from(frame().subarray(0, 23)).toString('hex')).toBe(
    '04030201010000003f0000803f00000040000040c00080',
  );
  const { samples, ...header } = decodeVoiceFrame(Uint8Array.of(9, ...frame()).subarray(1))!;
  expect(header).toEqual({ id: 0x01020304, radio: true, gain: 0.5, position: [1, 2, -3] });
  expect([samples.length, samples[0], samples[1]]).toEqual([320, -1, 32_767 / 32_768]);
});

it.each([
  ['660 bytes', frame().subarray(1)],
  ['662 bytes', Uint8Array.of(...frame(), 0)],
  ['radio byte 2', frame().with(4, 2)],
  ['gain 1.5', frame(1.5)],
  ['gain NaN', frame(Number.NaN)],
  ['an infinite position', frame(1, Infinity)],
])('rejects a frame with %s', (_name, bytes) => {
  expect(decodeVoiceFrame(bytes)).toBeUndefined();
});
