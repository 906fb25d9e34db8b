import { VOICE_BYTES, VOICE_RATE, VOICE_SAMPLES } from '#session/protocol/voiceFrames.ts';

const MAX_SAMPLE = 32_767;

/** Turns audio of any sample rate into PCM voice frames, with a box filter. */
export class Downsampler {
  gain = 1;
  /** Input samples per output sample. */
  readonly #ratio: number;
  readonly #onFrame: (pcm: ArrayBuffer) => void;
  #frame = new DataView(new ArrayBuffer(VOICE_BYTES));
  #length = 0;
  #phase = 0;
  #sum = 0;
  #count = 0;

  constructor(inputRate: number, onFrame: (pcm: ArrayBuffer) => void) {
    this.#ratio = inputRate / VOICE_RATE;
    this.#onFrame = onFrame;
  }

  /** Discards the unfinished frame. */
  reset(): void {
    this.#length = this.#phase = this.#sum = this.#count = 0;
  }

  push(samples: Float32Array): void {
    for (const sample of samples) {
      this.#sum += sample;
      this.#count++;
      if (++this.#phase < this.#ratio) continue;
      const mean = (this.#sum / this.#count) * this.gain;
      this.#sum = this.#count = 0;
      // More than once only below the voice rate, as with some headsets.
      for (; this.#phase >= this.#ratio; this.#phase -= this.#ratio) this.#append(mean);
    }
  }

  #append(sample: number): void {
    this.#frame.setInt16(2 * this.#length, Math.round(Math.max(-1, Math.min(1, sample)) * MAX_SAMPLE), true);
    if (++this.#length < VOICE_SAMPLES) return;
    this.#onFrame(this.#frame.buffer);
    this.#frame = new DataView(new ArrayBuffer(VOICE_BYTES));
    this.#length = 0;
  }
}
