import { misspellingCheck } from '#content/packages/reportMistake.ts';
import { recordKeys } from '#core/plainData.ts';
import { addElement, setProgress, setRows } from '../elements.ts';
import { LANE_FIELDS, type LanePlacement, layoutOptions } from '../layoutOptions.ts';
import { setAttribute, setDisabled, setHidden, setText } from '../pageWrites.ts';
import { assertAlive, type KitContext, ownCleanUp } from './kitContext.ts';

export type WidgetKind = 'panel' | 'counter' | 'bar' | 'list' | 'button' | 'notice';

const TONES = ['normal', 'warning', 'danger', 'success'] as const;
const MAX_ICON_LENGTH = 12;
const MAX_ROWS = 30;

/** The placement is read once, at creation. */
export interface WidgetOptions extends LanePlacement {
  readonly label?: string;
  readonly value?: string | number;
  /** Shown when there is no `value`. */
  readonly text?: string | number;
  /** At most 12 characters. */
  readonly icon?: string;
  /** A list's rows, at most 30. */
  readonly items?: readonly unknown[];
  /** A bar's maximum; defaults to 100. */
  readonly max?: number;
  readonly hidden?: boolean;
  readonly disabled?: boolean;
  /** Defaults to "normal". */
  readonly tone?: (typeof TONES)[number];
  /** A button's action, offered to the panel's `onAction`. */
  readonly action?: string;
  /** Called by a button without an action. */
  onClick?(): void;
}

const WIDGET_FIELDS: readonly string[] = [
  ...LANE_FIELDS,
  ...recordKeys<Exclude<keyof WidgetOptions, keyof LanePlacement>>({
    label: true,
    value: true,
    text: true,
    icon: true,
    items: true,
    max: true,
    hidden: true,
    disabled: true,
    tone: true,
    action: true,
    onClick: true,
  }),
];

export interface Widget {
  readonly element: HTMLElement;
  /** Merges the patch into the options. Cheap when nothing changes. */
  update(patch: WidgetOptions): Widget;
  show(visible: boolean): Widget;
  destroy(): void;
}

export function createWidget(kit: KitContext, kind: WidgetKind, initial: WidgetOptions): Widget {
  const options: WidgetOptions = {};
  const placement = layoutOptions(initial);
  const checkNames = misspellingCheck(`ui.${kind}`, WIDGET_FIELDS);
  const draw = (patch: WidgetOptions): void => {
    checkNames(patch);
    drawContent(Object.assign(options, patch));
  };
  const element = addElement(kit.owner.root, kind === 'button' ? 'button' : 'section', `zb-ui zb-ui-${kind}`);
  const drawContent = createContent(element, kind);
  if (kind === 'notice') element.role = 'status';
  if (kind === 'button') {
    element.setAttribute('type', 'button');
    element.addEventListener('click', () => press(kit, options));
  }
  const detach = kit.layout.attach(element, placement);
  let isDestroyed = false;
  const widget: Widget = Object.freeze({
    element,
    update(patch: WidgetOptions) {
      assertAlive(kit);
      if (isDestroyed) throw new Error('HUD widget is destroyed');
      if (!isKnown(options, patch)) draw(patch);
      return widget;
    },
    show: (visible: boolean) => widget.update({ hidden: !visible }),
    destroy: ownCleanUp(kit, () => {
      isDestroyed = true;
      detach();
      element.remove();
    }),
  });
  draw(initial);
  return widget;
}

/** Whether the patch would change nothing. An array may have been changed in place. */
const isKnown = (options: WidgetOptions, patch: WidgetOptions): boolean =>
  (Object.keys(patch) as (keyof WidgetOptions)[]).every(
    (key) => options[key] === patch[key] && typeof patch[key] !== 'object',
  );

/** Fills the element, and returns the function that draws options into it. */
function createContent(element: HTMLElement, kind: WidgetKind): (options: WidgetOptions) => void {
  const icon = addElement(element, 'span', 'zb-ui-icon', { ariaHidden: 'true' });
  const caption = addElement(element, 'span', 'zb-ui-label');
  const content = addElement(element, kind === 'list' ? 'div' : 'span', 'zb-ui-value');
  const bar = kind === 'bar' ? addElement(element, 'progress') : undefined;
  return ({ label, value, text, items, max, hidden, disabled, tone, icon: symbol }) => {
    setText(icon, String(symbol ?? '').slice(0, MAX_ICON_LENGTH));
    setText(caption, label);
    if (kind === 'list') setRows(content, Array.isArray(items) ? items.slice(0, MAX_ROWS) : []);
    else setText(content, value ?? text);
    if (bar) {
      setProgress(bar, value, max);
      setAttribute(bar, 'aria-label', label || 'Progress');
    }
    if (kind === 'button') setDisabled(element, disabled);
    setHidden(element, hidden === true);
    setAttribute(element, 'data-tone', tone && TONES.includes(tone) ? tone : 'normal');
  };
}

function press({ owner }: KitContext, options: WidgetOptions): void {
  if (options.disabled) return;
  if (options.action) owner.onAction(options.action, owner.world.status());
  else options.onClick?.();
}
