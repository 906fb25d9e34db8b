/**
 * Smooths a w by h grid in place: each pass replaces a value by the mean of those within `radius` cells along
 * its row, then along its column. Beyond the edge the edge's values go on.
 */
export function smoothGrid(values: Float64Array, w: number, h: number, radius: number, passes: number): void {
  const line = new Float64Array(Math.max(w, h));
  for (let pass = 0; pass < passes; pass++) {
    for (let j = 0; j < h; j++) smoothLine(values, line, j * w, 1, w, radius);
    for (let i = 0; i < w; i++) smoothLine(values, line, i, w, h, radius);
  }
}

function smoothLine(
  values: Float64Array,
  line: Float64Array,
  start: number,
  step: number,
  length: number,
  radius: number,
): void {
  for (let n = 0; n < length; n++) line[n] = values[start + n * step] ?? 0;
  const first = line[0] ?? 0;
  const last = line[length - 1] ?? 0;
  // The sum runs over differences from the first value, so that level ground stays level to the last digit.
  let sum = 0;
  for (let n = 1; n <= radius; n++) sum += (n < length ? (line[n] ?? 0) : last) - first;
  for (let n = 0; n < length; n++) {
    values[start + n * step] = first + sum / (2 * radius + 1);
    const entering = n + radius + 1;
    const leaving = n - radius;
    sum += (entering < length ? (line[entering] ?? 0) : last) - (leaving > 0 ? (line[leaving] ?? 0) : first);
  }
}
