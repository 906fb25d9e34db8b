// Benchmark helpers. A figure is compared with a baseline from the same run: machines differ, ratios hold.

export interface Timing {
  /** Milliseconds per run. */
  readonly median: number;
  readonly min: number;
  readonly max: number;
}

/** Times each call of `run` separately, after a warm-up. */
export function time(run: () => void, { runs = 9, warmUp = 2 } = {}): Timing {
  const times: number[] = [];
  for (let n = -warmUp; n < runs; n++) {
    const start = performance.now();
    run();
    if (n >= 0) times.push(performance.now() - start);
  }
  return summary(times);
}

export async function timeAsync(run: () => Promise<unknown>, { runs = 5, warmUp = 1 } = {}): Promise<Timing> {
  const times: number[] = [];
  for (let n = -warmUp; n < runs; n++) {
    const start = performance.now();
    await run();
    if (n >= 0) times.push(performance.now() - start);
  }
  return summary(times);
}

export function summary(times: number[]): Timing {
  const sorted = times.toSorted((a, b) => a - b);
  return {
    median: sorted[sorted.length >> 1] ?? 0,
    min: sorted[0] ?? 0,
    max: sorted[sorted.length - 1] ?? 0,
  };
}

/** Prints one row: the value, its unit and its limit, if any. Over the limit, the benchmark fails in the end. */
export function report(name: string, value: number, unit: string, limit?: number): void {
  if (limit !== undefined && !(value <= limit)) process.exitCode = 1;
  const figure = `${value >= 100 ? value.toFixed(0) : value >= 1 ? value.toFixed(2) : value.toFixed(4)} ${unit}`;
  const verdict =
    limit === undefined ? '' : value <= limit ? `  (limit ${limit})` : `  OVER the limit ${limit}`;
  console.log(`  ${name.padEnd(64)} ${figure.padStart(16)}${verdict}`);
}

/** Prints both medians and their ratio, which must not exceed `limit`. */
export function compare(
  name: string,
  ours: Timing,
  baselineName: string,
  baseline: Timing,
  limit?: number,
): void {
  report(name, ours.median, 'ms');
  report(`  baseline: ${baselineName}`, baseline.median, 'ms');
  report('  ratio', ours.median / baseline.median, '×', limit);
}
