import type { HudAnchor } from '#sdk/hud/layoutOptions.ts';
import { setStyle } from '#sdk/hud/pageWrites.ts';
import { byId } from './byId.ts';

/**
 * Publishes how many pixels each lane reaches into the window, as CSS variables of the page's root: `--hud-top-left` and
 * so on, and `--hud-notices` for the notices above the crosshair. What isn't in a lane keeps clear of it by them.
 */
export class LaneReach {
  readonly #root: HTMLElement;
  readonly #elements: ReadonlyMap<string, HTMLElement>;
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
    for (const [name, element] of this.#elements) {
      const { top, bottom, height } = element.getBoundingClientRect();
      const reach = name.startsWith('bottom') ? window.bottom - top : bottom - window.top;
      setStyle(document.documentElement, `--hud-${name}`, `${height > 0 ? Math.ceil(reach) : 0}px`);
    }
  }

  dispose(): void {
    this.#observer.disconnect();
    for (const name of this.#elements.keys()) setStyle(document.documentElement, `--hud-${name}`, '');
  }
}
