// The entry of the audio worklet that captures the microphone. It is bundled by itself, for the audio thread.
import { Downsampler } from './downsampler.ts';

declare const sampleRate: number;
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

/** Posts a PCM frame every 20 ms while it is active. Its output is silent. */
class VoiceCapture extends AudioWorkletProcessor {
  #active = false;
  readonly #downsampler = new Downsampler(sampleRate, (pcm) => this.port.postMessage(pcm, [pcm]));

  constructor() {
    super();
    this.port.onmessage = ({ data }: MessageEvent<{ active: boolean; gain?: number }>) => {
      this.#active = data.active === true;
      this.#downsampler.gain = data.gain ?? 1;
      if (!this.#active) this.#downsampler.reset();
    };
  }

  process(inputs: readonly (readonly Float32Array[])[]): boolean {
    const samples = inputs[0]?.[0];
    if (samples && this.#active) this.#downsampler.push(samples);
    return true;
  }
}

registerProcessor('zembrick-voice', VoiceCapture);
