// A baseline for work that mostly waits for memory, to be timed in turns with it. On a virtual machine, whose caches others
// use too, such work takes up to twice as long from one minute to the next, while plain arithmetic doesn't.
import { mulberry32 } from '#core/random.ts';

/** 400 KB: more than the fastest cache holds. */
const LINKS = 100_000;
const READS = 30_000;

/** Each number is the index of another one; together they form one ring in random order. */
const ring = new Int32Array(LINKS).map((_, n) => n);
const random = mulberry32(1);
for (let n = LINKS - 1; n > 0; n--) {
  const other = Math.floor(random() * n);
  [ring[n], ring[other]] = [ring[other] as number, ring[n] as number];
}

export const MEMORY_READS = `${READS.toLocaleString('en')} dependent memory reads`;

let at = 0;
export function readMemory(): void {
  for (let n = 0; n < READS; n++) at = ring[at] as number;
}
