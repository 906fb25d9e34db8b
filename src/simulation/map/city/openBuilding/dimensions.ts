// The measures and colours of the open houses. Walls stand on the outline; the stairs run along the right-hand one, as seen
// from the front.

export const TRIM = 0xf1ece0;
export const STONE = 0xa39c8e;
export const FLOOR = 0xb9ad97;
export const IRON = 0x3d4247;

/** In metres, like all below. */
export const HALF = 3.5;
export const STOREY = 3;
export const SLAB = 0.25;
export const PARAPET = 1.05;
/** Two steps a metre, with a navigation node on every other one. */
export const STAIRS = { width: 2, steps: 10, run: 0.5, from: 3.25 };
/** Where the stairs arrive, along the house. */
export const LANDING_END = STAIRS.from - STAIRS.steps * STAIRS.run;
