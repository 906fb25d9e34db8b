import { type HudDocumentView, mountHudDocument } from '#client/hud/documents/hudDocumentView.ts';
import { Store } from '#client/ui/store.ts';
import type { HudDocument, HudElement, HudFlow } from '#content/definitions/ui/hudDocument.ts';
import { hudAnchorFractions } from '#content/definitions/ui/hudGeometry.ts';
import type { HudDocumentEntry } from '#content/definitions/ui/hudStatus.ts';
import { clamp } from '#core/math.ts';
import { addElement } from '#sdk/hud/elements.ts';

interface HudCanvasCallbacks {
  /** The canvas never changes a layout itself: the page writes the fields into the element's block, and draws again. */
  edit(id: string, fields: Readonly<Record<string, unknown>>): void;
  reveal(id: string): void;
  press(id: string): void;
  select(id: string | undefined): void;
}

type LiveState = Partial<HudDocumentEntry>;

type DragPatch = Partial<Pick<HudElement, 'x' | 'y' | 'width' | 'height'>>;

interface DragStart {
  readonly element: HudElement;
  readonly parentFlow: HudFlow;
  readonly resize: boolean;
}

interface Drag extends DragStart {
  readonly clientX: number;
  readonly clientY: number;
  patch?: DragPatch;
}

/** The hand that clicks moves a little, which must not move the element. */
const DRAG_START_PIXELS = 4;

/** The settings after a drag by dx and dy design units. Resizing keeps the top left corner still. */
function dragPatch({ element, parentFlow, resize }: DragStart, dx: number, dy: number): DragPatch {
  const { x, y, anchor } = element;
  if (!resize) return { x: Math.round(x + dx), y: Math.round(y + dy) };
  const width = Math.round(clamp(element.width + dx, 12, 1280));
  const height = Math.round(clamp(element.height + dy, 12, 720));
  if (parentFlow !== 'free') return { width, height };
  const [across, down] = hudAnchorFractions(anchor);
  return {
    width,
    height,
    x: Math.round(x + (width - element.width) * across),
    y: Math.round(y + (height - element.height) * down),
  };
}

/** Shows a HUD layout as the game does, and lets the author pick, move and resize its elements. */
export class HudStage extends Store {
  readonly element = Object.assign(document.createElement('div'), { className: 'hud-stage' });
  readonly callbacks: HudCanvasCallbacks;
  /** Whether it shows a test's live state. */
  testing = false;
  readonly #handle = addElement(this.element, 'div', 'hud-resize-handle', { hidden: true });
  #view: HudDocumentView | undefined;
  #selected: string | undefined;
  #drag: Drag | undefined;

  constructor(callbacks: HudCanvasCallbacks) {
    super();
    this.callbacks = callbacks;
    const { element } = this;
    Object.assign(element, { role: 'group', ariaLabel: 'HUD preview' });
    element.addEventListener('pointerdown', (event) => this.#press(event));
    element.addEventListener('pointermove', (event) => this.#move(event));
    element.addEventListener('pointerup', () => this.#release(true));
    element.addEventListener('pointercancel', () => this.#release(false));
  }

  get picked() {
    return this.#view?.elements.get(this.#selected ?? '');
  }

  draw(layout: HudDocument, activeElement: string | undefined, state?: LiveState): void {
    this.#view?.destroy();
    this.#view = mountHudDocument(this.element, layout, {
      imageBase: document.baseURI,
      onPress: (id) => this.testing && this.callbacks.press(id),
      onResize: () => this.#moveHandle(),
    });
    this.#selected = activeElement;
    this.update(state);
  }

  /** Without a state, it returns to editing. */
  update(state?: LiveState): void {
    this.testing = state !== undefined;
    this.element.dataset.state = this.testing ? 'testing' : 'editing';
    this.#view?.update(state ?? { cursor: true });
    this.#mark();
  }

  clear(): void {
    this.#view?.destroy();
    this.#view = undefined;
    this.#drag = undefined;
  }

  #mark(): void {
    for (const [id, { node }] of this.#view?.elements ?? [])
      node.classList.toggle('picked', id === this.#selected);
    this.#moveHandle();
    this.notify();
  }

  #moveHandle(): void {
    const box = this.testing ? undefined : this.picked?.node.getBoundingClientRect();
    this.#handle.hidden = !box;
    if (!box) return;
    const { left, top } = this.element.getBoundingClientRect();
    Object.assign(this.#handle.style, { left: `${box.right - left}px`, top: `${box.bottom - top}px` });
  }

  #press(event: PointerEvent): void {
    if (event.button !== 0 || this.testing || !this.#view) return;
    const { target, clientX, clientY } = event;
    const resize = target === this.#handle;
    const hit = (target as Element).closest<HTMLElement>('[data-hud-element]')?.dataset.hudElement;
    // A pending edit belongs to the element that was picked until now.
    (document.activeElement as HTMLElement | null)?.blur();
    if (!resize) this.#selected = hit;
    this.callbacks.select(this.#selected);
    this.#mark();
    const { picked } = this;
    if (!picked || (picked.parentFlow !== 'free' && !resize)) return;
    this.#drag = { ...picked, resize, clientX, clientY };
    this.element.setPointerCapture(event.pointerId);
    event.preventDefault();
  }

  #move({ clientX, clientY }: PointerEvent): void {
    const [drag, view] = [this.#drag, this.#view];
    if (!drag || !view) return;
    const [dx, dy] = [clientX - drag.clientX, clientY - drag.clientY];
    if (!drag.patch && Math.hypot(dx, dy) < DRAG_START_PIXELS) return;
    drag.patch = dragPatch(drag, dx / view.scale, dy / view.scale);
    view.place(drag.element.id, drag.patch);
    this.#moveHandle();
  }

  #release(commit: boolean): void {
    const drag = this.#drag;
    this.#drag = undefined;
    if (!drag?.patch) return;
    this.#view?.place(drag.element.id);
    this.#moveHandle();
    if (commit) this.callbacks.edit(drag.element.id, drag.patch);
  }
}
