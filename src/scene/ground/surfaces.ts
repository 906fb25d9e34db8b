/** The terrain surfaces and their indices in the vertex splat weights, of which a vertex has eight. */
export const SURFACE = {
  plain: 0,
  grass: 1,
  sand: 2,
  dirt: 3,
  rock: 4,
  snow: 5,
  asphalt: 6,
} as const satisfies Record<string, 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7>;

export type Surface = keyof typeof SURFACE;

/** Each surface's colour (used without vertex colours) and detail contrast. */
export const SURFACE_STYLES = {
  plain: { color: 0x748f68, contrast: 0 },
  grass: { color: 0x718640, contrast: 2.15 },
  sand: { color: 0xcbb682, contrast: 1.5 },
  dirt: { color: 0x977957, contrast: 1.5 },
  rock: { color: 0x8c897d, contrast: 1.5 },
  snow: { color: 0xdde7ed, contrast: 0.6 },
  asphalt: { color: 0x505353, contrast: 1.5 },
} as const satisfies Record<Surface, { color: number; contrast: number }>;
