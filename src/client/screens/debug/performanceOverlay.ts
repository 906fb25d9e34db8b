import { PerformanceStats, type SeriesSummary } from '#core/performanceStats.ts';
import { DebugOverlay } from './debugOverlay.ts';

const REDRAW_MS = 500;

export interface PerformanceSource {
  /** Of the last rendered frame. */
  drawCalls(): number;
  characters(): number;
}

/** Frame rate and frame times, toggled by F3. Every frame is recorded, so that the figures are current when it opens. */
export class PerformanceOverlay extends DebugOverlay {
  readonly stats = new PerformanceStats();
  readonly #source: PerformanceSource;

  constructor(page: Document, source: PerformanceSource) {
    super(page, 'performanceOverlay', ({ code }) => code === 'F3');
    this.#source = source;
  }

  /** Records the time since the previous frame, and the time that this frame's work took. */
  frame(frameMs: number, workMs: number): void {
    this.stats.record({ frameMs: Math.max(frameMs, 0), workMs }, performance.now());
    this.redraw(REDRAW_MS, () => this.#text());
  }

  #text(): string {
    const snapshot = this.stats.snapshot();
    const { frameMs, workMs } = snapshot as Record<string, SeriesSummary | undefined>;
    return [
      'F3 · Performance',
      `Client: ${snapshot.rate} FPS · frame ${frameMs?.avg ?? 0} ms · work ${workMs?.avg ?? 0} ms`,
      `Frame p95: ${frameMs?.p95 ?? 0} ms · draw calls ${this.#source.drawCalls()}`,
      `Characters: ${this.#source.characters()} · RTT local play`,
    ].join('\n');
  }
}
