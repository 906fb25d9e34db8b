export type Counts = Readonly<Record<string, number>>;

/** Samples what a long run holds, and finds what keeps growing. */
export class Growth {
  readonly #samples: Counts[] = [];

  add(label: string, counts: Counts): void {
    this.#samples.push(counts);
    const figures = Object.entries(counts).map(([name, count]) => `${name} ${Number(count.toFixed(2))}`);
    console.log(`  ${label}: ${figures.join(', ')}`);
  }

  /**
   * Compares the least of the last third of the samples with the greatest of the first, which fill caches: what only
   * swings passes, what climbs does not. `limits` are the ratios allowed.
   */
  problems(limits: Counts): string[] {
    const third = Math.ceil(this.#samples.length / 3);
    return Object.entries(limits).flatMap(([name, limit]) => {
      const series = this.#samples.map((sample) => sample[name] ?? 0);
      const [early, late] = [Math.max(...series.slice(0, third)), Math.min(...series.slice(-third))];
      return late > early * limit ? [`${name} grew from ${early} to ${late}`] : [];
    });
  }
}
