import type { CleanUp } from '#core/disposal.ts';
import { addElement } from '#sdk/hud/elements.ts';
import type { HudLanes, HudState, HudViewport, PageElement } from '#sdk/hud/hudHost.ts';
import { HUD_ANCHORS, HUD_PARTS } from '#sdk/hud/hudPlaces.ts';
import { clearHudTheme } from '#sdk/hud/kit/theme.ts';
import {
  type BaseOptions,
  baseOptions,
  type HudAnchor,
  type HudPart,
  type LanePlacement,
  layoutOptions,
} from '#sdk/hud/layoutOptions.ts';
import { forget, setAttribute, setHidden, setStyle } from '#sdk/hud/pageWrites.ts';
import { input } from '../input/deviceInput.ts';
import { byId } from './byId.ts';
import { hudState } from './hudState.ts';
import { hudViewport } from './hudViewport.ts';
import type { HudWorld } from './hudWorld.ts';
import { LaneReach } from './laneReach.ts';
import { clearTouchControls } from './touchClearance.ts';

const MANAGED_CLASS = 'zb-hud-managed';
const SUPPRESSED = 'data-hud-suppressed';
const DETAIL = 'data-hud-detail';

/** What an element had before it was moved into a lane. */
interface Origin {
  readonly parent: ParentNode | null;
  readonly next: Node | null;
  readonly style: string | null;
  readonly detail: string | null;
}

type LayoutWorld = Pick<HudWorld, 'playing' | 'mode' | 'preferences' | 'player'>;

/** Six lanes at the window's top and bottom edges, which hold the core HUD's parts and a mode's widgets. */
export class HudLayout implements HudLanes {
  readonly world: LayoutWorld;
  readonly root = addElement(document.body, 'div', 'zb-hud-layout');
  readonly lanes = new Map<HudAnchor, HTMLElement>();
  readonly entries = new Map<PageElement, Origin>();
  readonly #orders = new WeakMap<Element, number>();
  viewport: HudViewport;
  /** The touch controls' layout revision at the last measurement; undefined forces a new one. */
  #measuredRevision: string | undefined;
  /** Preferences are replaced as a whole, never changed. */
  #appliedPreferences: object | undefined;
  readonly #reach: LaneReach;

  constructor(world: LayoutWorld) {
    this.world = world;
    setHidden(this.root, true);
    for (const anchor of HUD_ANCHORS) {
      const lane = addElement(this.root, 'div', 'zb-hud-lane');
      lane.dataset.anchor = anchor;
      this.lanes.set(anchor, lane);
    }
    this.#reach = new LaneReach(this.root, this.lanes);
    this.viewport = this.#currentViewport();
    this.#applyViewport();
  }

  get state(): HudState {
    return hudState(this.world.player);
  }

  /** Moves an element into a lane. Returns the function that puts it back. */
  attach(element: PageElement, options?: LanePlacement): CleanUp {
    const { anchor, order, detail, width } = layoutOptions(options);
    if (!(element instanceof Element)) throw new Error('HUD layout needs an element');
    if (!this.entries.has(element)) {
      const { parentNode: parent, nextSibling: next } = element;
      this.entries.set(element, {
        parent,
        next,
        style: element.getAttribute('style'),
        detail: element.getAttribute(DETAIL),
      });
    }
    element.classList.add(MANAGED_CLASS);
    element.setAttribute(DETAIL, String(detail));
    element.style.setProperty('--hud-width', `${width}px`);
    // CSS accepts only whole numbers. Between two of them, the place in the lane decides.
    element.style.order = String(Math.floor(order));
    this.#orders.set(element, order);
    const lane = this.lanes.get(anchor);
    const next = Array.from(lane?.children ?? []).find((other) => (this.#orders.get(other) ?? 0) > order);
    lane?.insertBefore(element, next ?? null);
    this.#measuredRevision = undefined;
    return () => this.detach(element);
  }

  detach(element: PageElement): void {
    const origin = this.entries.get(element);
    if (!origin) return;
    const { parent, next, style, detail } = origin;
    this.entries.delete(element);
    element.classList.remove(MANAGED_CLASS);
    // Restoring the style undoes cached writes.
    forget(element);
    setAttribute(element, DETAIL, detail ?? undefined);
    setAttribute(element, 'style', style ?? undefined);
    if (parent) parent.insertBefore(element, next?.parentNode === parent ? next : null);
    else element.remove();
    this.#measuredRevision = undefined;
  }

  /** Hides, shows or moves base parts. Invalid options change nothing. */
  configure(options: BaseOptions): void {
    for (const [part, value] of Object.entries(baseOptions(options))) {
      const element = byId(HUD_PARTS[part as HudPart]);
      if (!element) continue;
      element.toggleAttribute(SUPPRESSED, typeof value === 'boolean' ? !value : !value.visible);
      if (typeof value !== 'boolean') this.attach(element, value);
    }
  }

  /** Where the lanes, the prompts and the touch controls are, in pixels of the window. */
  get occupied(): readonly DOMRect[] {
    return this.#reach.occupied;
  }

  defaults(): void {
    this.configure({
      status: { anchor: 'top-left', width: 150 },
      weapon: { anchor: 'bottom-center', width: 240 },
      toolHint: { anchor: 'bottom-center', width: 540, order: -1 },
      mode: { anchor: 'bottom-center', width: 540, order: -2, visible: false },
      hints: { anchor: 'bottom-right', width: 220, order: 1 },
    });
  }

  /** Call once per frame. */
  update(): HudViewport {
    setHidden(this.root, !this.world.playing && !this.world.mode);
    if (this.#isViewportStale()) {
      this.viewport = this.#currentViewport();
      this.#applyViewport();
    }
    const touchControls = byId('touchControls');
    // The root's classes hide elements, which then have no size.
    const revision = `${this.root.className} ${touchControls?.dataset.layoutRevision}`;
    if (revision !== this.#measuredRevision) {
      this.#measuredRevision = revision;
      clearTouchControls(this.root, this.lanes, touchControls, this.viewport);
      this.#reach.measure();
    }
    return this.viewport;
  }

  /** Undoes everything that a round's mode has changed. */
  reset(): void {
    this.#clear();
    this.defaults();
  }

  destroy(): void {
    this.#clear();
    this.#reach.dispose();
    this.root.remove();
    delete document.documentElement.dataset.hudDensity;
    delete document.documentElement.dataset.hudTouch;
  }

  #clear(): void {
    // In reverse, so that each element finds its former sibling in place.
    for (const element of [...this.entries.keys()].reverse()) this.detach(element);
    for (const id of Object.values(HUD_PARTS)) byId(id)?.removeAttribute(SUPPRESSED);
    clearHudTheme(this.root);
  }

  #isViewportStale(): boolean {
    const { width, height, touch } = this.viewport;
    return (
      width !== innerWidth ||
      height !== innerHeight ||
      touch !== input.touchActive ||
      this.#appliedPreferences !== this.world.preferences.hud
    );
  }

  #currentViewport(): HudViewport {
    return hudViewport(innerWidth, innerHeight, input.touchActive, this.world.preferences.hud);
  }

  #applyViewport(): void {
    const { density, touch, scale } = this.viewport;
    this.#appliedPreferences = this.world.preferences.hud;
    Object.assign(this.root.dataset, { density, touch });
    Object.assign(document.documentElement.dataset, { hudDensity: density, hudTouch: touch });
    for (const element of [this.root, byId('hud')]) setStyle(element, '--hud-scale', scale);
    this.#measuredRevision = undefined;
  }
}
