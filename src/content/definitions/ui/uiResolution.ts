// Resolves a UI tree's bindings against a state. All views render the resolved tree.
import type { UINode, UIProperty, UITree, UIType } from './uiTree.ts';

export interface ResolvedUINode {
  readonly type: UIType;
  /** The node's key, or its index among its siblings. */
  readonly key: string;
  readonly props: Readonly<Partial<Record<UIProperty, unknown>>>;
  readonly children: readonly ResolvedUINode[];
}

const MAX_NODES = 2000;
const UNSAFE_KEYS = ['__proto__', 'prototype', 'constructor'];

/** Reads a dotted path from a state object. */
export function readPath(state: unknown, path: unknown): unknown {
  if (typeof path !== 'string') return undefined;
  let value = state;
  for (const key of path.split('.')) {
    const isAbsent = value === undefined || value === null;
    if (isAbsent || UNSAFE_KEYS.includes(key) || !Object.hasOwn(value as object, key)) return undefined;
    value = (value as Record<string, unknown>)[key];
  }
  return value;
}

const INLINE_IMAGE = /^data:image\/(png|jpeg|webp|gif);base64,[A-Za-z0-9+/=]+$/;
const IMAGE_URL = /^(https?:\/\/|\/(?!\/)|\.\.?\/|assets\/)/i;

/** Returns the URL if it is a web, inline or installed-content image, otherwise an empty string. */
export function safeImage(src: unknown): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: browsers drop these, and see another address then.
  if (typeof src !== 'string' || /[\u0000-\u0020\\]/.test(src)) return '';
  return INLINE_IMAGE.test(src) || IMAGE_URL.test(src) ? src : '';
}

export function number(value: unknown, fallback = 0): number {
  const numeric = Number(value);
  return Number.isFinite(numeric) ? numeric : fallback;
}

/** Resolves the tree against a state; throws when the state doesn't fit the tree. */
export function resolveTree(tree: UITree, state?: unknown): ResolvedUINode {
  let left = MAX_NODES;
  const resolve = (node: UINode, siblingIndex: number, scope: object): ResolvedUINode => {
    if (left-- <= 0) throw new Error('Resolved UI exceeds node limit');
    const { type, key, children = [], items, template } = node;
    const props = resolveProps(node, scope);
    const resolved =
      type === 'list' && template
        ? listItemsAt(scope, items).map((item, index) =>
            resolve(template, index, { item, index, root: state }),
          )
        : children.map((child, index) => resolve(child, index, scope));
    return { type, key: key || String(siblingIndex), props, children: resolved };
  };
  return resolve(tree, 0, { ...(state as object | undefined), root: state });
}

function resolveProps({ props, bind }: UINode, scope: object): ResolvedUINode['props'] {
  const resolved: Partial<Record<UIProperty, unknown>> = { ...props };
  if (bind) {
    for (const name of Object.keys(bind) as UIProperty[]) resolved[name] = readPath(scope, bind[name]);
  }
  if (resolved.src) resolved.src = safeImage(resolved.src);
  return resolved;
}

function listItemsAt(scope: object, path: string | undefined): readonly unknown[] {
  const items = readPath(scope, path) || [];
  if (!Array.isArray(items)) throw new Error('UI list state must be an array');
  return items;
}
