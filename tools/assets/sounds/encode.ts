import { createMp3Encoder } from 'wasm-media-encoders';
import { SAMPLE_RATE } from './synth.ts';

export const MP3_FRAME_SAMPLES = 1152;
const WAV_HEADER_BYTES = 44;

/** Mono, 16-bit PCM. */
export function encodeWav(samples: Float32Array): Uint8Array {
  const file = Buffer.alloc(WAV_HEADER_BYTES + samples.length * 2);
  file.write('RIFF');
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(SAMPLE_RATE, 24);
  file.writeUInt32LE(SAMPLE_RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  for (const [i, sample] of samples.entries())
    file.writeInt16LE(Math.round(sample * 32_767), WAV_HEADER_BYTES + i * 2);
  return file;
}

/** Mono. Input of whole frames decodes to one frame more: the codec's delay and padding. */
export async function encodeMp3(samples: Float32Array): Promise<Uint8Array> {
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: SAMPLE_RATE, channels: 1, bitrate: 128 });
  // The encoder reuses its output buffer.
  return Buffer.concat([encoder.encode([samples]).slice(), encoder.finalize()]);
}
