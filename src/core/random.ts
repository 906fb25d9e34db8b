/** An unseeded random number in [lo, hi). For visuals only: the simulation uses `world.random`. */
export const rand = (lo: number, hi: number): number => lo + Math.random() * (hi - lo);

/** An unseeded random integer in [lo, hi]. */
export const randInt = (lo: number, hi: number): number => lo + Math.floor(Math.random() * (hi - lo + 1));

/** The Mulberry32 generator: the same seed gives the same numbers in [0, 1) on every host. */
export function mulberry32(seed: number): () => number {
  let state = seed | 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}
