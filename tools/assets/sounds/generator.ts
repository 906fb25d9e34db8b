import { mulberry32 } from '#core/random.ts';
import type { AssetGenerator } from '../generator.ts';
import { encodeMp3, encodeWav, MP3_FRAME_SAMPLES } from './encode.ts';
import { filter, glide, mix, noise, oscillator, render, SAMPLE_RATE, type Signal, shaped } from './synth.ts';

/** A crack, a body and a tail with two echoes. Played at 0.4 times the speed, it is the explosion. */
function gunshot(): Float32Array {
  const crack = shaped(filter('high', noise(1), 2200), { level: 1.5, attack: 0.0001, decay: 0.005 });
  const blast = shaped(filter('low', noise(2), glide(6000, 450, 0.03), 1.1), {
    level: 3.4,
    attack: 0.0004,
    decay: 0.045,
  });
  const thump = shaped(oscillator(glide(210, 62, 0.022)), { level: 1.1, attack: 0.001, decay: 0.06 });
  const dry = mix(crack, blast, thump);
  const tail = shaped(filter('low', noise(3), glide(2400, 380, 0.22)), {
    level: 0.55,
    attack: 0.03,
    decay: 0.24,
  });
  const echo = (seed: number, delay: number, level: number) =>
    shaped(filter('band', noise(seed), 620, 0.8), { level, attack: 0.006, decay: 0.05, delay });
  const saturated: Signal = (t) => Math.tanh(1.3 * dry(t));
  return render(filter('high', mix(saturated, tail, echo(4, 0.13, 0.4), echo(5, 0.29, 0.18)), 35), 1.1, 0.95);
}

/** Centre frequency, quality and level of the vowel "uh". */
const FORMANTS = [
  [600, 5, 1],
  [1130, 7, 0.55],
  [2450, 9, 0.22],
  [3350, 10, 0.08],
] as const;

/** A rough voice that falls in pitch and ends in breath. */
function grunt(): Float32Array {
  const formant = ([frequency, q, level]: (typeof FORMANTS)[number]): Signal => {
    // The same seeds for every formant: they filter one voice.
    const jitter = filter('low', noise(6), 70);
    const fall = glide(165, 78, 0.16);
    const glottis = oscillator(
      (t) => fall(t) * (1 + 1.4 * jitter(t)),
      (phase) => 2 * phase - 1,
    );
    const voice = shaped(glottis, { level, attack: 0.018, decay: 0.12 });
    const breath = shaped(noise(7), { level: 0.3 * level, attack: 0.04, decay: 0.17 });
    return filter('band', mix(voice, breath), glide(frequency * 1.1, frequency * 0.85, 0.2), q);
  };
  return render(mix(...FORMANTS.map(formant)), 0.55, 0.85);
}

const STEP_SAMPLES = 12 * MP3_FRAME_SAMPLES;
const STEPS = 8;

/**
 * Steps of heel, toe and grit. The level keeps a sprinter 2 m away some 3 dB below the player's own rifle. The
 * recording is one frame short and ends in silence, so that with the codec's extra frame it loops in time and without a
 * click.
 */
function footsteps(): Float32Array {
  const random = mulberry32(8);
  const samples = new Float32Array(STEPS * STEP_SAMPLES - MP3_FRAME_SAMPLES);
  for (let step = 0; step < STEPS; step++) {
    const pitch = (step % 2 === 0 ? 1 : 0.88) * (0.95 + 0.1 * random());
    const toeDelay = 0.045 + 0.02 * random();
    const sound = mix(
      shaped(oscillator(glide(170 * pitch, 80 * pitch, 0.012)), { level: 0.6, attack: 0.001, decay: 0.018 }),
      shaped(filter('band', noise(10 + step), 850 * pitch, 1.2), { level: 2, attack: 0.0005, decay: 0.014 }),
      shaped(filter('band', noise(20 + step), 1500 * pitch), {
        level: 0.6,
        attack: 0.002,
        decay: 0.016,
        delay: toeDelay,
      }),
      shaped(filter('band', noise(30 + step), 4200), { level: 0.13, attack: 0.015, decay: 0.04 }),
    );
    samples.set(
      render(sound, (0.75 * STEP_SAMPLES) / SAMPLE_RATE, 0.3 + 0.07 * random()),
      step * STEP_SAMPLES,
    );
  }
  return samples;
}

export default {
  'sounds/gunfire.wav': () => encodeWav(gunshot()),
  'sounds/grunt.mp3': () => encodeMp3(grunt()),
  'sounds/walkrunsound.mp3': () => encodeMp3(footsteps()),
} satisfies AssetGenerator;
