// The sea surface is a sum of three sine waves, shared by swimming, buoyancy and rendering.
import { clock } from './clock.ts';

export interface Wave {
  /** Metres. */
  readonly height: number;
  /** Radians per metre. */
  readonly frequency: number;
  /** Radians per second. */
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

/** Maximum vertical displacement of the surface, in metres. */
export const MAX_WAVE_HEIGHT = WAVES.long.height + WAVES.cross.height + WAVES.short.height;

const term = (wave: Wave, position: number, t: number): number =>
  wave.height * Math.sin(position * wave.frequency + t * wave.speed);

/** The height of the sea's surface at a ground point; the still sea is at 0. */
export const waveHeight = (x: number, z: number, t: number = clock.t): number =>
  term(WAVES.long, x, t) + term(WAVES.cross, z, t) + term(WAVES.short, x + z, t);

/** The same wave term in GLSL, given expressions for position and time. */
export const waveShaderTerm = (wave: Wave, position: string, time: string): string =>
  `${wave.height} * sin((${position}) * ${wave.frequency} + ${time} * ${shaderNumber(wave.speed)})`;

/** Its slope along its direction, in GLSL. */
export const waveShaderSlope = (wave: Wave, position: string, time: string): string =>
  `${wave.height * wave.frequency} * cos((${position}) * ${wave.frequency} + ${time} * ${shaderNumber(wave.speed)})`;

const shaderNumber = (value: number): string => (Number.isInteger(value) ? `${value}.0` : `${value}`);

/** Water shading parameters. Colours are linear RGB. */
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
/** Game seconds between seabed depth samplings under a water surface that has moved. */
export const DEPTH_REFRESH_SECONDS = 0.2;
