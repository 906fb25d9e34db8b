/*
 * Records the times of every frame and shows them as text with counts from the game, plus server
 * and prediction figures in remote play. Recording doesn't depend on visibility; only the snapshot
 * and the text wait for a redraw.
 */
import { PerformanceStats, type SeriesSummary } from '#core/performanceStats.ts';
import type { ServerPerformance } from '#session/protocol/messages.ts';
import { DebugOverlay } from './debugOverlay.ts';

const REDRAW_MS = 500;

/**
 * The server figures can be missing even in remote play, and their lines are then left out, while
 * the prediction line still shows.
 */
interface RemoteFigures {
  readonly rtt: number;
  readonly serverPerformance: ServerPerformance | undefined;
  readonly prediction: { readonly active: boolean; readonly pending: readonly unknown[] };
}

interface PerformanceSource {
  /** Of the last rendered frame. */
  drawCalls(): number;
  characters(): number;
  /** Undefined in local play. */
  remote(): RemoteFigures | undefined;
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
    // Recorded before the redraw, so that a text drawn now includes this frame. A negative frame
    // time counts as 0.
    this.stats.record({ frameMs: Math.max(frameMs, 0), workMs }, performance.now());
    this.redraw(REDRAW_MS, () => this.#text());
  }

  #text(): string {
    const snapshot = this.stats.snapshot();
    // The wider type admits that a series may be missing; its figures then show as 0.
    const { frameMs, workMs } = snapshot as Record<string, SeriesSummary | undefined>;
    // Read once, so that the round trip, server and prediction lines come from the same figures.
    const remote = this.#source.remote();
    return [
      'F3 · Performance',
      `Client: ${snapshot.rate} FPS · frame ${frameMs?.avg ?? 0} ms · work ${workMs?.avg ?? 0} ms`,
      `Frame p95: ${frameMs?.p95 ?? 0} ms · draw calls ${this.#source.drawCalls()}`,
      `Characters: ${this.#source.characters()} · RTT ${remote ? `${Math.round(remote.rtt)} ms` : 'local play'}`,
      ...(remote?.serverPerformance ? serverLines(remote.serverPerformance) : []),
      ...(remote ? [predictionLine(remote.prediction)] : []),
    ].join('\n');
  }
}

/**
 * A missing summary shows as 0, so a 0 here can also mean that nothing was measured.
 */
const serverLines = ({
  rate,
  target,
  tickMs,
  simulationMs,
  networkMs,
  npcs,
}: ServerPerformance): string[] => [
  `Server: ${rate}/${target} ticks/s · tick ${tickMs?.avg ?? 0} ms (p95 ${tickMs?.p95 ?? 0})`,
  `Simulation ${simulationMs?.avg ?? 0} ms · networking ${networkMs?.avg ?? 0} ms · NPCs ${npcs}`,
];

/**
 * Shows how many entries are pending, not what they are.
 */
const predictionLine = ({ active, pending }: RemoteFigures['prediction']): string =>
  `Movement prediction: ${active ? 'on foot' : 'server driven'} · pending ${pending.length}`;
