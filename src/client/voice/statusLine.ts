import { setHidden, setText } from '#sdk/hud/pageWrites.ts';
import { makeElement } from '../ui/makeElement.ts';

/** A line above the HUD at the bottom right, hidden while it is empty. */
export class StatusLine {
  readonly #element: HTMLElement;

  constructor(id: string) {
    this.#element = makeElement(document, 'p', { id, className: 'voice-line', role: 'status', hidden: true });
    document.getElementById('voiceLines')?.append(this.#element);
  }

  show(text: string): void {
    setText(this.#element, text);
    setHidden(this.#element, text === '');
  }

  dispose(): void {
    this.#element.remove();
  }
}
