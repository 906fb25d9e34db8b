import type { ContentOptions } from '#testing/testContent.ts';

/** Land 2 m above the sea; beyond z = 40 it drops to the seabed. */
export const COAST: ContentOptions['mapData'] = {
  ocean: true,
  spawn: [0, 2, 0],
  terrain: {
    width: 17,
    depth: 17,
    cell: 8,
    origin: [-64, 0, -64],
    heights: Array.from({ length: 17 * 17 }, (_, sample) => (sample < 17 * 13 ? 2 : -8)),
  },
};
