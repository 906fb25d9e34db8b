/** Returns numbers in [0, 1). */
export type RandomSource = () => number;

/** Picks an element with one draw of an RNG, or by an index that wraps around. */
export function pick<Item>(list: readonly Item[], by: RandomSource | number): Item {
  const n = list.length;
  const index = typeof by === 'number' ? Math.trunc(by) % n : Math.floor(by() * n) % n;
  const item = list[index < 0 ? index + n : index];
  if (item === undefined) throw new Error('There is nothing to pick from an empty list');
  return item;
}
