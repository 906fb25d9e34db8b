export interface SeriesSummary {
  avg: number;
  p95: number;
  max: number;
}

type PerformanceSnapshot = { samples: number; rate: number } & Record<string, number | SeriesSummary>;

const round = (value: number, digits: number): number => Math.round(value * 10 ** digits) / 10 ** digits;

/** A bounded, rolling window of named measurements. */
export class PerformanceStats {
  readonly windowMs: number;
  readonly maxSamples: number;
  samples: ({ at: number } & Record<string, number>)[] = [];

  constructor({ windowMs = 3000, maxSamples = 720 }: { windowMs?: number; maxSamples?: number } = {}) {
    this.windowMs = windowMs;
    this.maxSamples = maxSamples;
  }

  record(values: Readonly<Record<string, number>>, time = performance.now()): void {
    this.samples.push({ ...values, at: time });
    this.prune(time);
    if (this.samples.length > this.maxSamples) this.samples.splice(0, this.samples.length - this.maxSamples);
  }

  prune(now: number): void {
    let stale = 0;
    while (stale < this.samples.length && (this.samples[stale]?.at ?? now) < now - this.windowMs) stale++;
    if (stale > 0) this.samples.splice(0, stale);
  }

  /** The sample count, samples per second, and the average, 95th percentile and maximum of each series. */
  snapshot(now = performance.now()): PerformanceSnapshot {
    this.prune(now);
    const oldest = this.samples[0];
    const count = this.samples.length;
    const snapshot: PerformanceSnapshot = {
      samples: count,
      rate: oldest && count > 1 ? round(((count - 1) * 1000) / Math.max(1, now - oldest.at), 1) : 0,
    };
    for (const name of Object.keys(oldest ?? {})) {
      if (name === 'at') continue;
      const values = this.samples
        .map((sample) => sample[name])
        .filter((value): value is number => Number.isFinite(value))
        .sort((a, b) => a - b);
      if (values.length === 0) continue;
      const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
      snapshot[name] = {
        avg: round(mean, 2),
        p95: round(values[Math.max(0, Math.ceil(values.length * 0.95) - 1)] ?? 0, 2),
        max: round(values[values.length - 1] ?? 0, 2),
      };
    }
    return snapshot;
  }
}
