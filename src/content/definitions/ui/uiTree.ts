// The data-only UI tree of a small package panel (shop, terminal, sign). Dynamic values are bound to the viewer's
// state, and a click sends an action name.
import { freezeData, isRecord } from '#core/plainData.ts';

const UI_TYPES = ['panel', 'layout', 'list', 'text', 'button', 'image', 'progress'] as const;
export type UIType = (typeof UI_TYPES)[number];

const UI_PROPERTIES = [
  'text',
  'hidden',
  'disabled',
  'src',
  'alt',
  'value',
  'max',
  'direction',
  'gap',
  'padding',
  'tone',
  'size',
  'action',
  'label',
] as const;
export type UIProperty = (typeof UI_PROPERTIES)[number];

export interface UINode {
  /** The component. */
  readonly type: UIType;
  /** Identifies the node among its siblings across re-renders. */
  readonly key?: string;
  /** Fixed values. */
  readonly props?: Readonly<Partial<Record<UIProperty, string | number | boolean>>>;
  /** Maps properties to the state paths they are read from. */
  readonly bind?: Readonly<Partial<Record<UIProperty, string>>>;
  /** Panels and layouts only. */
  readonly children?: readonly UINode[];
  /** Lists only: the state path of the items. */
  readonly items?: string;
  /** Lists only: rendered once per item. Its paths begin with `item`, `index` or `root`: `item.name`. */
  readonly template?: UINode;
}

/** The root of a validated, immutable tree. */
export type UITree = UINode;

const FIELDS = ['type', 'key', 'props', 'bind', 'children', 'items', 'template'];
const MAX_NODES = 1000;
const MAX_DEPTH = 24;

/** Returns an immutable copy of the tree; throws on the first error. */
export function validateTree(tree: unknown): UITree {
  let count = 0;
  const check = (node: unknown, depth: number): void => {
    count++;
    if (count > MAX_NODES || depth > MAX_DEPTH) throw new Error('UI tree exceeds size/depth limit');
    checkNode(node);
    const { type, children = [], template } = node;
    for (const child of children) check(child, depth + 1);
    if (type !== 'list') return;
    if (!template) throw new Error('List needs a template');
    check(template, depth + 1);
  };
  check(tree, 0);
  return freezeData(JSON.parse(JSON.stringify(tree)) as UITree);
}

/** Validates one node, excluding its descendants. */
function checkNode(node: unknown): asserts node is UINode {
  const { type, key, props, bind, children, items, template }: Record<string, unknown> = isRecord(node)
    ? node
    : {};
  if (!isRecord(node) || !isOneOf(UI_TYPES, type)) throw new Error(`Unknown UI component: ${type}`);
  const foreign = Object.keys(node).find((field) => !FIELDS.includes(field));
  if (foreign !== undefined) throw new Error(`Unsupported UI field: ${foreign}`);
  if (key !== undefined && typeof key !== 'string') throw new Error('UI keys must be strings');
  if (type !== 'list' && (items !== undefined || template !== undefined)) {
    throw new Error('Only lists accept items/template');
  }
  const holdsChildren = type === 'panel' || type === 'layout';
  if (!holdsChildren && Array.isArray(children) && children.length > 0) {
    throw new Error('Only panel/layout accept children');
  }
  for (const [name, value] of Object.entries(props ?? {})) {
    if (!isOneOf(UI_PROPERTIES, name) || !isLiteral(value)) {
      throw new Error(`Unsupported UI property: ${name}`);
    }
  }
  for (const [name, path] of Object.entries(bind ?? {})) {
    if (!isOneOf(UI_PROPERTIES, name) || typeof path !== 'string') {
      throw new Error(`Invalid UI binding: ${name}`);
    }
  }
  if (items !== undefined && typeof items !== 'string') throw new Error('List items must be a state path');
  if (children !== undefined && !Array.isArray(children)) throw new Error('UI children must be an array');
}

const isOneOf = <Value extends string>(values: readonly Value[], value: unknown): value is Value =>
  values.includes(value as Value);

const isLiteral = (value: unknown): boolean =>
  typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value);
