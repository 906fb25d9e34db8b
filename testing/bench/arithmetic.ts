// A baseline for the speed of the processor, to be timed in turns with the work. It reads no memory: on a virtual machine,
// whose caches others use too, that takes several times as long in one minute as in another. Work that waits for memory now
// and then takes up to twice as long, for which the limits leave room.
import { mulberry32 } from '#core/random.ts';

const COUNT = 100_000;
const random = mulberry32(1);

export const ARITHMETIC = `${COUNT.toLocaleString('en')} random numbers`;

/** Returns the sum, so that the compiler can't leave it out. */
export function calculate(): number {
  let sum = 0;
  for (let n = 0; n < COUNT; n++) sum += random();
  return sum;
}
