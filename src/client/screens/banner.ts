const DEFAULT_MS = 3500;

/** A line near the top of the window that shows one text at a time. */
export class Banner {
  readonly #line: HTMLElement;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(line: HTMLElement) {
    this.#line = line;
  }

  /** Replaces the text and restarts the timer. */
  show(text: string, milliseconds = DEFAULT_MS): void {
    clearTimeout(this.#timer);
    this.#line.textContent = text;
    this.#line.hidden = false;
    this.#timer = setTimeout(() => this.hide(), milliseconds);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#line.hidden = true;
  }
}
