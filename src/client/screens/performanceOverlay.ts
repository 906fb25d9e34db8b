import type { CleanUp } from '#core/disposal.ts';
import { PerformanceStats, type SeriesSummary } from '#core/performanceStats.ts';
import { setText } from '#sdk/hud/pageWrites.ts';
import { makeElement } from '../ui/makeElement.ts';

const REDRAW_MS = 500;

export interface PerformanceSource {
  /** Of the last rendered frame. */
  drawCalls(): number;
  characters(): number;
}

/** Frame rate and frame times, toggled by F3. Every frame is recorded, so that the figures are current when it opens. */
export class PerformanceOverlay {
  readonly stats = new PerformanceStats();
  readonly dispose: CleanUp;
  readonly #element: HTMLElement;
  readonly #source: PerformanceSource;
  #drawnAt = -Infinity;

  constructor(page: Document, source: PerformanceSource) {
    this.#source = source;
    this.#element = makeElement(page, 'pre', {
      id: 'performanceOverlay',
      className: 'debug-overlay',
      hidden: true,
    });
    const onKeyDown = (event: KeyboardEvent): void => {
      if (event.code !== 'F3' || event.repeat) return;
      event.preventDefault();
      this.toggle();
    };
    page.body.append(this.#element);
    page.addEventListener('keydown', onKeyDown);
    this.dispose = () => {
      page.removeEventListener('keydown', onKeyDown);
      this.#element.remove();
    };
  }

  /** Returns whether it shows now. */
  toggle(): boolean {
    this.#drawnAt = -Infinity;
    this.#element.hidden = !this.#element.hidden;
    return !this.#element.hidden;
  }

  /** Records the time since the previous frame, and the time that this frame's work took. */
  frame(frameMs: number, workMs: number): void {
    const now = performance.now();
    this.stats.record({ frameMs: Math.max(frameMs, 0), workMs }, now);
    if (this.#element.hidden || now - this.#drawnAt < REDRAW_MS) return;
    this.#drawnAt = now;
    setText(this.#element, this.#text());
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
