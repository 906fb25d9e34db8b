import { mulberry32 } from '#core/random.ts';

/** An independent generator: the same seed returns the same sequence of numbers in [0, 1). */
export function seededRandom(seed: number): () => number {
  if (!Number.isSafeInteger(seed)) throw new Error('Random seed must be a safe integer');
  return mulberry32(seed);
}
