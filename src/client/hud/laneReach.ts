import type { HudAnchor } from '#sdk/hud/layoutOptions.ts';
import { setStyle } from '#sdk/hud/pageWrites.ts';
import { byId } from './byId.ts';

/** Elements outside the lanes that a mode's markers keep clear of, too. The chat is the last to be in the page. */
const PROMPTS = ['prompt', 'seatHint', 'jumpHint', 'chat-panel'];
const TOUCH_CONTROLS = '#touchControls :is(.touch-stick, .touch-toolbar, .touch-buttons button)';

/**
 * Publishes how many pixels each lane reaches into the window, as CSS variables of the page's root: `--hud-top-left` and
 * so on, and `--hud-notices` for the notices above the crosshair. What isn't in a lane keeps clear of it by them.
 */
export class LaneReach {
  /** Where the lanes, the notices, the prompts and the touch controls are, in pixels of the window. */
  occupied: readonly DOMRect[] = [];
  readonly #root: HTMLElement;
  readonly #elements: ReadonlyMap<string, HTMLElement>;
  readonly #prompts = new Set<HTMLElement>();
  readonly #observer = new ResizeObserver(() => this.measure());

  constructor(root: HTMLElement, lanes: ReadonlyMap<HudAnchor, HTMLElement>) {
    this.#root = root;
    const notices = byId('notices');
    this.#elements = new Map([...lanes, ...(notices ? [['notices', notices] as const] : [])]);
    for (const element of this.#elements.values()) this.#observer.observe(element);
  }

  /** Call after a lane has moved; a changed size is noticed. */
  measure(): void {
    const window = this.#root.getBoundingClientRect();
    const boxes: DOMRect[] = [];
    for (const [name, element] of this.#elements) {
      const box = element.getBoundingClientRect();
      const reach = name.startsWith('bottom') ? window.bottom - box.top : box.bottom - window.top;
      setStyle(document.documentElement, `--hud-${name}`, `${box.height > 0 ? Math.ceil(reach) : 0}px`);
      boxes.push(box);
    }
    for (const id of PROMPTS) {
      const element = byId(id);
      if (!element) continue;
      // Observing an element again would report its size again.
      if (!this.#prompts.has(element)) this.#observer.observe(element);
      this.#prompts.add(element);
      boxes.push(element.getBoundingClientRect());
    }
    for (const control of document.querySelectorAll(TOUCH_CONTROLS)) {
      boxes.push(control.getBoundingClientRect());
    }
    this.occupied = boxes.filter(({ height }) => height > 0);
  }

  dispose(): void {
    this.#observer.disconnect();
    for (const name of this.#elements.keys()) setStyle(document.documentElement, `--hud-${name}`, '');
  }
}
