import { number, type ResolvedUINode, resolveTree } from '#content/definitions/ui/uiResolution.ts';
import type { UITree } from '#content/definitions/ui/uiTree.ts';
import type { UIView, UIViewOptions } from '#game/presentation/uiViews.ts';
import { addElement, setProgress } from '#sdk/hud/elements.ts';
import { setAttribute, setDisabled, setHidden, setStyle, setText } from '#sdk/hud/pageWrites.ts';
import { FONT_SIZES, spacing, TONE_COLORS } from './componentStyle.ts';

const TAGS = {
  panel: 'div',
  layout: 'div',
  list: 'div',
  text: 'span',
  button: 'button',
  image: 'img',
  progress: 'progress',
} as const;

const STYLE_SHEET = `
.qv-ui-panel, .qv-ui-layout, .qv-ui-list { display: flex; flex-direction: column; }
.qv-ui-text, .qv-ui-button { white-space: pre-line; }
.qv-ui-button { justify-content: start; text-align: left; pointer-events: auto; }
.qv-ui-button:hover:enabled { background: rgb(255 255 255 / 0.16); }
.qv-ui-button:disabled { opacity: 0.45; }
.qv-ui[hidden] { display: none !important; }
.qv-ui-image { max-width: 100%; object-fit: contain; }
.qv-ui-progress { width: 100%; }
.qv-ui[data-tone="gold"] { color: var(--gold, ${TONE_COLORS.get('gold')}); }
.qv-ui[data-tone="muted"] { opacity: 0.6; }
.qv-ui[data-tone="danger"] { color: ${TONE_COLORS.get('danger')}; }
.qv-ui[data-tone="success"] { color: ${TONE_COLORS.get('success')}; }
.qv-ui[data-size="large"] { font-size: 22px; font-weight: 800; }
.qv-ui[data-size="small"] { font-size: 13px; }
`;

/** An element, and the node that it last showed. */
interface Drawn {
  readonly element: HTMLElement;
  node: ResolvedUINode;
  children: readonly Drawn[];
}

/** Renders a component tree as DOM elements. It reuses them and writes only changes, so it can be updated every frame. */
export class DOMView implements UIView {
  readonly #root: HTMLElement;
  readonly #tree: UITree;
  readonly #options: UIViewOptions;
  #drawn: Drawn | undefined;
  #disposed = false;

  constructor(root: HTMLElement, tree: UITree, options: UIViewOptions = {}) {
    this.#root = root;
    this.#tree = tree;
    this.#options = options;
    if (!document.querySelector('style[data-qv-components]')) {
      addElement(document.head, 'style', '', { textContent: STYLE_SHEET }).dataset.qvComponents = '';
    }
  }

  update(state?: object): void {
    if (!this.#disposed) this.#drawn = this.#patch(this.#root, this.#drawn, resolveTree(this.#tree, state));
  }

  dispose(): void {
    this.#disposed = true;
    this.#drawn?.element.remove();
  }

  #patch(parent: HTMLElement, old: Drawn | undefined, node: ResolvedUINode): Drawn {
    const drawn =
      old?.node.type === node.type && old.node.key === node.key ? old : this.#create(parent, node);
    if (drawn !== old) old?.element.replaceWith(drawn.element);
    drawn.node = node;
    applyProps(drawn.element, node);
    for (const { element } of drawn.children.slice(node.children.length)) element.remove();
    drawn.children = node.children.map((child, index) =>
      this.#patch(drawn.element, drawn.children[index], child),
    );
    return drawn;
  }

  #create(parent: HTMLElement, node: ResolvedUINode): Drawn {
    const element = addElement(parent, TAGS[node.type], `qv-ui qv-ui-${node.type}`);
    const drawn: Drawn = { element, node, children: [] };
    if (node.type !== 'button') return drawn;
    element.setAttribute('type', 'button');
    element.addEventListener('click', () => {
      const { action, disabled, hidden } = drawn.node.props;
      if (!disabled && !hidden && typeof action === 'string') this.#options.onAction?.(action);
    });
    return drawn;
  }
}

function applyProps(element: HTMLElement, { type, props }: ResolvedUINode): void {
  setHidden(element, props.hidden);
  setAttribute(element, 'aria-label', props.label ? String(props.label) : undefined);
  setAttribute(element, 'data-tone', TONE_COLORS.has(props.tone) ? String(props.tone) : '');
  setAttribute(element, 'data-size', FONT_SIZES.has(props.size) ? String(props.size) : '');
  if (type === 'button') setDisabled(element, props.disabled);
  if (type === 'text' || type === 'button') setText(element, props.text);
  else if (type === 'progress') setProgress(element, number(props.value), Math.max(1, number(props.max, 1)));
  else if (type === 'image') {
    setAttribute(element, 'src', props.src ? String(props.src) : undefined);
    setAttribute(element, 'alt', String(props.alt ?? ''));
  } else {
    setAttribute(element, 'role', props.label ? 'group' : undefined);
    setStyle(element, 'flex-direction', props.direction === 'row' ? 'row' : 'column');
    setStyle(element, 'gap', `${spacing(props.gap)}px`);
    setStyle(element, 'padding', `${spacing(props.padding)}px`);
  }
}
