// What bursts are made of. A new kind is a new row: the looks that its pieces take in turn.

export interface PieceLook {
  /**
   * - `chip`: tumbles through the air
   * - `streak`: points to where it flies, the longer the faster
   * - `puff`: swells, and shrinks away
   * - `ring`: spreads on the water, and fades
   */
  readonly shape: 'chip' | 'streak' | 'puff' | 'ring';
  /** 0xRRGGBB. */
  readonly color: number;
  /** How bright it shines by itself. The light of the world falls on everything else. */
  readonly glow?: number;
  /** The proportions of a chip. */
  readonly sides?: readonly [width: number, height: number, depth: number];
  /** Of the size that the burst asks for. */
  readonly size?: number;
  /** The share of its speed that the air takes away in a second, and of the gravity that it feels. */
  readonly drag?: number;
  readonly weight?: number;
}

const DUST = { shape: 'puff', size: 1.6, drag: 4, weight: 0.05 } as const;

export const KINDS = {
  blood: [{ shape: 'streak', color: 0xa8120c }],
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
} as const satisfies Record<string, readonly PieceLook[]>;

/** What a surface throws up that nobody has described. */
const UNKNOWN = 'stone';

export const looksOf = (kind: string): readonly PieceLook[] =>
  KINDS[Object.hasOwn(KINDS, kind) ? (kind as keyof typeof KINDS) : UNKNOWN];
