const DEFAULT_MS = 3500;
const READING_MS_PER_CHARACTER = 50;

/** A line near the top of the window that shows one text at a time. */
export class Banner {
  readonly #line: HTMLElement;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** Shown whenever there is no other text. */
  #state = '';

  constructor(line: HTMLElement) {
    this.#line = line;
  }

  /** Replaces the text and restarts the timer. Long texts, such as announcements, stay until they can be read. */
  show(text: string, milliseconds = DEFAULT_MS): void {
    clearTimeout(this.#timer);
    this.#write(text);
    const duration = Math.max(milliseconds, text.length * READING_MS_PER_CHARACTER);
    this.#timer = setTimeout(() => this.hide(), duration);
  }

  /** Shows a lasting state until it is replaced by an empty one. Other texts cover it for their time. */
  showState(text: string): void {
    this.#state = text;
    this.hide();
  }

  /** Ends the text of `show`. */
  hide(): void {
    clearTimeout(this.#timer);
    this.#write(this.#state);
  }

  #write(text: string): void {
    this.#line.textContent = text;
    this.#line.hidden = !text;
  }
}
