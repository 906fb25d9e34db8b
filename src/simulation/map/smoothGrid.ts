/**
 * Separable box blur of a w by h grid, in place: each pass averages over `radius` cells along rows, then along columns.
 * Samples are clamped to the edge.
 */
export function smoothGrid(values: Float64Array, w: number, h: number, radius: number, passes: number): void {
  const before = new Float64Array(values.length);
  for (let pass = 0; pass < passes; pass++) {
    before.set(values);
    smoothRows(values, before, w, h, radius);
    before.set(values);
    smoothColumns(values, before, w, h, radius);
  }
}

// The running sums hold differences from each line's first value, so that flat terrain stays exactly flat.

function smoothRows(values: Float64Array, before: Float64Array, w: number, h: number, radius: number): void {
  const weight = 1 / (2 * radius + 1);
  for (let start = 0; start < w * h; start += w) {
    const last = start + w - 1;
    const first = before[start] ?? 0;
    let sum = 0;
    for (let at = start + 1; at <= start + radius; at++) sum += (before[Math.min(at, last)] ?? 0) - first;
    for (let at = start; at <= last; at++) {
      values[at] = first + sum * weight;
      const entering = at + radius + 1;
      const leaving = at - radius;
      sum += (before[Math.min(entering, last)] ?? 0) - (before[Math.max(leaving, start)] ?? 0);
    }
  }
}

/** Iterates by row with a running sum per column, for cache locality. */
function smoothColumns(
  values: Float64Array,
  before: Float64Array,
  w: number,
  h: number,
  radius: number,
): void {
  const weight = 1 / (2 * radius + 1);
  const sums = new Float64Array(w);
  for (let j = 1; j <= radius; j++) {
    const row = Math.min(j, h - 1) * w;
    for (let i = 0; i < w; i++) sums[i] = (sums[i] ?? 0) + (before[row + i] ?? 0) - (before[i] ?? 0);
  }
  for (let j = 0; j < h; j++) {
    const row = j * w;
    const entering = Math.min(j + radius + 1, h - 1) * w;
    const leaving = Math.max(j - radius, 0) * w;
    for (let i = 0; i < w; i++) {
      const sum = sums[i] ?? 0;
      values[row + i] = (before[i] ?? 0) + sum * weight;
      sums[i] = sum + (before[entering + i] ?? 0) - (before[leaving + i] ?? 0);
    }
  }
}
