import { seededRandom } from '#sdk/random.ts';

/** Yields damaged copies of a file: truncated, with flipped bits, or with an extreme 32-bit word. */
export function* damagedCopies(bytes: Uint8Array, count: number, seed = 1): Generator<Uint8Array> {
  const random = seededRandom(seed);
  const below = (limit: number): number => Math.floor(random() * limit);
  const extremes = [-1, 0, 0x7fffffff, 0x80000000, 0xffff, 20_000];
  for (let n = 0; n < count; n++) {
    const copy = new Uint8Array(n % 4 === 0 ? bytes.subarray(0, below(bytes.length)) : bytes);
    const view = new DataView(copy.buffer);
    if (n % 4 === 1) view.setInt32(below(copy.length >> 2) * 4, extremes[below(extremes.length)] ?? 0, true);
    for (let flips = n % 4 > 1 ? 1 + below(4) : 0; flips > 0; flips--) {
      const at = below(copy.length);
      view.setUint8(at, view.getUint8(at) ^ (1 << below(8)));
    }
    yield copy;
  }
}

/**
 * Calls `read` with damaged copies of a file and returns how many it refused. A refusal is a plain `Error`; anything
 * else (a `RangeError`, a `TypeError`) is a missing check and is thrown.
 */
export async function fuzz(
  bytes: Uint8Array,
  count: number,
  read: (copy: Uint8Array) => unknown,
): Promise<number> {
  let refused = 0;
  for (const copy of damagedCopies(bytes, count)) {
    try {
      await read(copy);
    } catch (error) {
      if (!(error instanceof Error) || error.constructor !== Error) throw error;
      refused++;
    }
  }
  return refused;
}
