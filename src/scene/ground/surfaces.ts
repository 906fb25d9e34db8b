/** The kinds of ground, by their place in the weights of a vertex. */
export const SURFACE = {
  plain: 0,
  grass: 1,
  sand: 2,
  dirt: 3,
  rock: 4,
  snow: 5,
  asphalt: 6,
} as const;

export type Surface = keyof typeof SURFACE;

/** How a surface looks where the ground has no colours of its own, and how strongly its relief shows. */
export const SURFACE_LOOKS = {
  plain: { color: 0x748f68, contrast: 0 },
  grass: { color: 0x718640, contrast: 2.15 },
  sand: { color: 0xcbb682, contrast: 1.5 },
  dirt: { color: 0x977957, contrast: 1.5 },
  rock: { color: 0x8c897d, contrast: 1.5 },
  snow: { color: 0xdde7ed, contrast: 0.6 },
  asphalt: { color: 0x505353, contrast: 1.5 },
} as const satisfies Record<Surface, { color: number; contrast: number }>;
