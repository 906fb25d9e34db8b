// The sea is one formula: whatever swims, floats or is drawn evaluates the same three sine waves.
import { clock } from './clock.ts';

export interface Wave {
  /** Metres. */
  readonly height: number;
  /** Radians a metre. */
  readonly frequency: number;
  /** Radians a second. */
  readonly speed: number;
}

export const WAVES = {
  /** Runs along x. */
  long: { height: 0.28, frequency: 0.12, speed: 1.1 },
  /** Runs along z. */
  cross: { height: 0.22, frequency: 0.16, speed: 0.8 },
  /** Runs along x + z. */
  short: { height: 0.12, frequency: 0.31, speed: 1.7 },
} as const satisfies Record<string, Wave>;

/** The surface never rises or falls further than this, in metres. */
export const WAVE_REACH = WAVES.long.height + WAVES.cross.height + WAVES.short.height;

const term = (wave: Wave, place: number, t: number): number =>
  wave.height * Math.sin(place * wave.frequency + t * wave.speed);

/** The height of the sea's surface at a ground point; the still sea is at 0. */
export const waveHeight = (x: number, z: number, t: number = clock.t): number =>
  term(WAVES.long, x, t) + term(WAVES.cross, z, t) + term(WAVES.short, x + z, t);

/** The same term as shader text, from the text of a place and of a time. */
export const waveShaderTerm = (wave: Wave, place: string, time: string): string =>
  `${wave.height} * sin((${place}) * ${wave.frequency} + ${time} * ${shaderNumber(wave.speed)})`;

const shaderNumber = (value: number): string => (Number.isInteger(value) ? `${value}.0` : `${value}`);

/** How the water looks. Colours are linear RGB, used as they stand. */
export const WATER_LOOK = Object.freeze({
  /** Over sand close to the shore. */
  shallow: [0.2, 0.62, 0.66],
  /** The open sea. */
  deep: [0.03, 0.2, 0.3],
  foam: [0.9, 0.95, 0.96],
  /** Metres of water over which the colour goes from shallow to deep. */
  clarityDepth: 6,
  /** Foam shows where the water is shallower than this, in metres. */
  foamDepth: 0.9,
  /** The opacity at the shore, where the seabed shows through, and far out. */
  shoreOpacity: 0.55,
  deepOpacity: 0.96,
  roughness: 0.16,
  /** The strength of the environment's reflection. */
  reflection: 1.5,
} as const);

/** The depth in metres assumed where no seabed is known. */
export const UNKNOWN_DEPTH = 60;
/** Seconds of the clock between two samplings of the seabed under a surface that has moved. */
export const DEPTH_REFRESH_SECONDS = 0.2;
