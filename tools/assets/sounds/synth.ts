// Synthesis building blocks. A signal returns the sample at a time in seconds, and is called once per sample, in order.
import { mulberry32 } from '#core/random.ts';

export const SAMPLE_RATE = 44_100;

export type Signal = (t: number) => number;

export function noise(seed: number): Signal {
  const random = mulberry32(seed);
  return () => random() * 2 - 1;
}

/** An oscillator whose frequency may glide. `wave` maps the phase, 0 to 1, to a sample. */
export function oscillator(
  frequency: Signal,
  wave = (phase: number) => Math.sin(2 * Math.PI * phase),
): Signal {
  let phase = 0;
  return (t) => {
    phase = (phase + frequency(t) / SAMPLE_RATE) % 1;
    return wave(phase);
  };
}

/** A state-variable filter, whose cutoff may sweep. The band output has unity gain at its centre. */
export function filter(
  kind: 'low' | 'band' | 'high',
  input: Signal,
  cutoff: number | Signal,
  q = 0.7,
): Signal {
  let [s1, s2] = [0, 0];
  return (t) => {
    const g = Math.tan((Math.PI * (typeof cutoff === 'number' ? cutoff : cutoff(t))) / SAMPLE_RATE);
    const high = (input(t) - (1 / q + g) * s1 - s2) / (1 + g / q + g * g);
    const band = g * high + s1;
    const low = g * band + s2;
    s1 = g * high + band;
    s2 = g * band + low;
    return kind === 'low' ? low : kind === 'high' ? high : band / q;
  };
}

/** An exponential glide with a time constant. */
export const glide =
  (from: number, to: number, seconds: number): Signal =>
  (t) =>
    to + (from - to) * Math.exp(-t / seconds);

interface Envelope {
  readonly level: number;
  /** Time constants and the delay before the attack, in seconds. */
  readonly attack: number;
  readonly decay: number;
  readonly delay?: number;
}

export const shaped =
  (input: Signal, { level, attack, decay, delay = 0 }: Envelope): Signal =>
  (t) => {
    const age = Math.max(0, t - delay);
    return input(t) * level * (1 - Math.exp(-age / attack)) * Math.exp(-age / decay);
  };

export const mix =
  (...inputs: readonly Signal[]): Signal =>
  (t) =>
    inputs.reduce((sum, input) => sum + input(t), 0);

/** Samples a signal, fades out its last fifth and normalises it to `peak`. */
export function render(signal: Signal, seconds: number, peak: number): Float32Array {
  const length = Math.round(seconds * SAMPLE_RATE);
  const fade = (i: number) => Math.min(1, (5 * (length - 1 - i)) / length);
  const samples = Float32Array.from({ length }, (_, i) => signal(i / SAMPLE_RATE) * fade(i));
  const loudest = samples.reduce((max, sample) => Math.max(max, Math.abs(sample)), 0);
  return samples.map((sample) => (sample * peak) / loudest);
}
