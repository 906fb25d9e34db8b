import {
  type HudDocument,
  type HudElement,
  type HudFlow,
  hudColor,
} from '#content/definitions/ui/hudDocument.ts';
import { hudAnchorFractions, hudUnit } from '#content/definitions/ui/hudGeometry.ts';
import type { HudDocumentEntry, HudElementValues } from '#content/definitions/ui/hudStatus.ts';
import { addElement, setProgress, setRows } from '#sdk/hud/elements.ts';
import { setAttribute, setDisabled, setHidden, setStyle, setText } from '#sdk/hud/pageWrites.ts';

interface HudDocumentOptions {
  /** The URL that image paths are resolved against. */
  readonly imageBase?: string;
  onPress?(elementId: string): void;
  onResize?(): void;
}

interface Piece {
  readonly node: HTMLElement;
  readonly element: HudElement;
  readonly parentFlow: HudFlow;
}

type Geometry = Pick<HudElement, 'anchor' | 'x' | 'y' | 'z' | 'width' | 'height' | 'align'>;

export interface HudDocumentView {
  readonly surface: HTMLElement;
  /** By element id, in document order. */
  readonly elements: ReadonlyMap<string, Piece>;
  update(state?: Partial<HudDocumentEntry>): void;
  /** Pixels per design unit. */
  readonly scale: number;
  /** Previews other geometry for an element; an empty patch restores it. */
  place(id: string, patch?: Partial<Geometry>): void;
  destroy(): void;
}

const TAGS = {
  panel: 'div',
  text: 'span',
  image: 'img',
  bar: 'progress',
  button: 'button',
  list: 'div',
} as const;

/** All lengths are multiples of one variable, so that resizing rewrites no element. */
const units = (count: number): string => `calc(${count} * var(--zb-document-unit))`;

/** Draws a HUD document on a surface that fills `root` and scales with it. */
export function mountHudDocument(
  root: HTMLElement,
  layout: HudDocument,
  options: HudDocumentOptions = {},
): HudDocumentView {
  const surface = addElement(root, 'div', 'zb-authored-hud-surface');
  const elements = new Map<string, Piece>();
  let scale = 1;
  function resize(): void {
    scale = hudUnit(surface.clientWidth, surface.clientHeight);
    setStyle(surface, '--zb-document-unit', `${scale}px`);
    options.onResize?.();
  }
  resize();
  const observer = new ResizeObserver(resize);
  observer.observe(surface);

  function build(parent: HTMLElement, children: readonly HudElement[], parentFlow: HudFlow): void {
    for (const element of children) {
      const node = createNode(parent, element, options.imageBase);
      if (element.kind === 'button') {
        node.addEventListener(
          'click',
          () => surface.dataset.cursor === 'true' && options.onPress?.(element.id),
        );
      }
      elements.set(element.id, { node, element, parentFlow });
      placeNode(node, element, parentFlow);
      build(node, element.children, element.flow);
    }
  }
  build(surface, layout.children, 'free');

  const view: HudDocumentView = {
    surface,
    elements,
    update({ cursor, values } = {}) {
      setAttribute(surface, 'data-cursor', cursor === true);
      for (const [id, piece] of elements) {
        drawValues(piece, (values && Object.hasOwn(values, id) && values[id]) || {}, cursor === true);
      }
    },
    get scale() {
      return scale;
    },
    place(id, patch) {
      const piece = elements.get(id);
      if (piece) placeNode(piece.node, { ...piece.element, ...patch }, piece.parentFlow);
    },
    destroy() {
      observer.disconnect();
      surface.remove();
    },
  };
  view.update();
  return view;
}

function createNode(parent: HTMLElement, element: HudElement, imageBase: string | undefined): HTMLElement {
  const { id, kind, label, source } = element;
  const node = addElement(parent, TAGS[kind], `zb-hud-piece zb-hud-${kind}`);
  node.dataset.hudElement = id;
  if (kind === 'panel') {
    node.dataset.flow = element.flow;
    node.style.gap = units(element.gap);
  } else if (node instanceof HTMLImageElement) {
    node.alt = label;
    if (source && imageBase) node.src = new URL(source, imageBase).href;
  } else if (kind === 'bar') node.ariaLabel = label || 'Progress';
  else if (kind === 'button') node.setAttribute('type', 'button');
  return node;
}

function placeNode({ style }: HTMLElement, geometry: Geometry, parentFlow: HudFlow): void {
  const { anchor, x, y, z, width, height, align } = geometry;
  Object.assign(style, {
    width: units(width),
    height: units(height),
    zIndex: Math.round(z),
    textAlign: align,
  });
  if (parentFlow !== 'free') return;
  const [across, down] = hudAnchorFractions(anchor);
  Object.assign(style, {
    position: 'absolute',
    left: `calc(${across * 100}% + ${units(x)})`,
    top: `calc(${down * 100}% + ${units(y)})`,
    translate: `${-across * 100}% ${-down * 100}%`,
  });
}

function drawValues({ node, element }: Piece, values: HudElementValues, hasCursor: boolean): void {
  const { kind, label } = element;
  const { value, max, visible, color, rows } = values;
  setHidden(node, visible === false);
  setStyle(node, '--zb-hud-piece-color', hudColor(color, element.color));
  if (kind === 'button') setDisabled(node, !hasCursor);
  if (kind === 'text' || kind === 'button')
    setText(node, typeof value === 'boolean' ? (value ? 'Yes' : 'No') : (value ?? label));
  else if (kind === 'list') setRows(node, Array.isArray(rows) ? rows : []);
  else if (kind === 'bar') setProgress(node, value, max);
}
