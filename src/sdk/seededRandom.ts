import { mulberry32 } from '#core/random.ts';

/** A generator of its own, which gives the same numbers from 0 up to 1 for the same seed. */
export function seededRandom(seed: number): () => number {
  if (!Number.isSafeInteger(seed)) throw new Error('Random seed must be a safe integer');
  return mulberry32(seed);
}
