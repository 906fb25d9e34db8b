import { mulberry32 } from '#core/random.ts';

/** An independent generator: the same seed returns the same sequence of numbers in [0, 1). */
export function seededRandom(seed: number): () => number {
  if (!Number.isSafeInteger(seed)) throw new Error('Random seed must be a safe integer');
  return mulberry32(seed);
}

/** Weighted random choice of a key, or of a record by its `weight`; undefined for empty input. */
export function weighted(
  weights: Readonly<Record<string, number>>,
  random?: () => number,
): string | undefined;
export function weighted<Entry extends { readonly weight: number }>(
  entries: readonly Entry[],
  random?: () => number,
): Entry | undefined;
export function weighted(
  given: Readonly<Record<string, number>> | readonly { readonly weight: number }[],
  random: () => number = Math.random,
): unknown {
  const entries: readonly (readonly [entry: unknown, weight: number])[] = Array.isArray(given)
    ? given.map((entry) => [entry, entry.weight])
    : Object.entries(given);
  let left = random() * entries.reduce((sum, [, weight]) => sum + weight, 0);
  for (const [entry, weight] of entries) {
    left -= weight;
    if (left <= 0) return entry;
  }
  // Floating-point error may leave a remainder.
  return entries.at(-1)?.[0];
}
