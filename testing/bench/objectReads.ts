// A baseline that reads memory as a world does, to be timed in turns with its steps: it follows references between more
// objects than the caches hold. Other work on the machine slows both, while plain arithmetic takes as long as before.
import { mulberry32 } from '#core/random.ts';

const COUNT = 200_000;
const NEIGHBOURS = 6;
const READS = 400;
/** A prime, so that every object has its turn, in an order that no cache foresees. */
const STRIDE = 7919;

interface Thing {
  readonly position: { readonly x: number; readonly z: number };
  readonly neighbours: Thing[];
}

const random = mulberry32(1);
const things = Array.from(
  { length: COUNT },
  (): Thing => ({ position: { x: random(), z: random() }, neighbours: [] }),
);
const pick = (n: number): Thing => things[n % COUNT] as Thing;
for (const { neighbours } of things)
  for (let n = 0; n < NEIGHBOURS; n++) neighbours.push(pick(Math.floor(random() * COUNT)));

export const OBJECT_READS = `the nearest neighbours of ${READS} objects`;

let at = 0;

/** Returns the sum of the distances, so that the compiler can't leave them out. */
export function readObjects(): number {
  let sum = 0;
  for (let n = 0; n < READS; n++) {
    at += STRIDE;
    const { position, neighbours } = pick(at);
    let nearest = Infinity;
    for (const { position: other } of neighbours)
      nearest = Math.min(nearest, Math.hypot(other.x - position.x, other.z - position.z));
    sum += nearest;
  }
  return sum;
}
