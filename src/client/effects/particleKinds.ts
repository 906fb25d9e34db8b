// Particle kinds. Each lists the styles that a burst's particles cycle through.
import type { ParticleKind } from '#content/stock/particleKind.ts';

export interface ParticleStyle {
  /**
   * - `chip`: tumbles through the air
   * - `streak`: aligned with its velocity and stretched by its speed
   * - `puff`: swells, then thins out (or shrinks, if it glows)
   * - `ring`: spreads on the water and fades
   */
  readonly shape: 'chip' | 'streak' | 'puff' | 'ring';
  /** 0xRRGGBB. */
  readonly color: number;
  /** Emissive intensity. Particles without it are lit by the scene. */
  readonly glow?: number;
  /** The proportions of a chip. */
  readonly sides?: readonly [width: number, height: number, depth: number];
  /** Multiplies the burst's size. */
  readonly size?: number;
  /** Exponential drag per second, and the gravity factor. */
  readonly drag?: number;
  readonly weight?: number;
}

const DUST = { shape: 'puff', size: 1.6, drag: 4, weight: 0.05 } as const;

export const PARTICLE_KINDS = {
  blood: [{ shape: 'streak', color: 0xa8120c, size: 0.7 }],
  splash: [
    { shape: 'ring', color: 0xe6f5f8, size: 9 },
    { shape: 'streak', color: 0xe6f5f8, size: 1.3 },
    { shape: 'streak', color: 0xe6f5f8 },
    { shape: 'puff', color: 0xe6f5f8, drag: 1 },
    { shape: 'streak', color: 0xe6f5f8, size: 0.7 },
  ],
  wood: [
    { shape: 'chip', color: 0x8a5a2b, sides: [0.4, 0.3, 1.9] },
    { shape: 'chip', color: 0xc08d55, sides: [0.3, 0.25, 1.4] },
  ],
  dirt: [
    { shape: 'chip', color: 0x8a7350 },
    { ...DUST, color: 0xb3a07c },
  ],
  stone: [
    { shape: 'chip', color: 0x8b887a, sides: [1, 0.55, 0.8] },
    { ...DUST, color: 0xb4b1a4 },
  ],
  metal: [{ shape: 'streak', color: 0xffd98a, glow: 3, size: 0.45 }],
  fire: [
    { shape: 'puff', color: 0xff8a2a, glow: 2.2 },
    { shape: 'puff', color: 0xffc24a, glow: 3 },
    { shape: 'puff', color: 0xe8481c, glow: 1.6 },
  ],
  smoke: [
    { shape: 'puff', color: 0xa9a9a8, size: 1.3 },
    { shape: 'puff', color: 0x868688, size: 1.7 },
    { shape: 'puff', color: 0x646468, size: 1.5 },
  ],
} as const satisfies Record<ParticleKind, readonly ParticleStyle[]>;

/** The kind used for unknown surface materials. */
const FALLBACK_KIND = 'stone';

export const stylesOf = (kind: string): readonly ParticleStyle[] =>
  PARTICLE_KINDS[Object.hasOwn(PARTICLE_KINDS, kind) ? (kind as keyof typeof PARTICLE_KINDS) : FALLBACK_KIND];
