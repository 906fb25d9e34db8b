/*
 * Keeps a hidden element on the page, a key listener that shows or hides it, and a rate limit for
 * its text. A subclass can ask for a redraw every frame, since the function that makes the text
 * runs only while the element shows and the interval has passed.
 */
import type { CleanUp } from '#core/disposal.ts';
import { setText } from '#sdk/hud/pageWrites.ts';
import { makeElement } from '../../ui/makeElement.ts';

/** Diagnostic text over the game, toggled by a key and redrawn at a limited rate while it shows. */
export class DebugOverlay {
  readonly dispose: CleanUp;
  readonly #element: HTMLElement;
  #drawnAt = -Infinity;

  constructor(page: Document, id: string, isToggleKey: (event: KeyboardEvent) => boolean) {
    this.#element = makeElement(page, 'pre', { id, className: 'debug-overlay', hidden: true });
    const onKeyDown = (event: KeyboardEvent): void => {
      // A held key repeats its event, which would make the overlay flicker.
      if (event.repeat || !isToggleKey(event)) return;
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
    // Makes the next redraw draw at once, since the time elapsed is then infinite.
    this.#drawnAt = -Infinity;
    this.#element.hidden = !this.#element.hidden;
    return !this.#element.hidden;
  }

  protected redraw(intervalMs: number, text: () => string): void {
    const now = performance.now();
    if (this.#element.hidden || now - this.#drawnAt < intervalMs) return;
    this.#drawnAt = now;
    setText(this.#element, text());
  }
}
