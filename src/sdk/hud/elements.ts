import { sameData } from '#core/plainData.ts';
import { setAttribute } from './pageWrites.ts';

/** Creates an element and appends it to `parent`, if there is one. */
export function addElement<Tag extends keyof HTMLElementTagNameMap>(
  parent: Element | undefined,
  tag: Tag,
  className = '',
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  if (className) element.className = className;
  Object.assign(element, properties);
  parent?.append(element);
  return element;
}

/** Returns a lookup by id that searches again only when the cached element has left the page. */
export function domCache(root?: NonElementParentNode): (id: string) => HTMLElement | undefined {
  const found = new Map<string, HTMLElement | undefined>();
  return (id) => {
    const cached = found.get(id);
    if (cached?.isConnected) return cached;
    const element = ((root ?? document).getElementById(id) as HTMLElement | null) ?? undefined;
    found.set(id, element);
    return element;
  };
}

export const byId = domCache();

const shownRows = new WeakMap<Element, readonly string[]>();

/** Shows one line of text for each row. The lines are rebuilt only when a text changes. */
export function setRows(list: Element, rows: readonly unknown[]): void {
  const texts = rows.map(String);
  if (sameData(shownRows.get(list) ?? [], texts)) return;
  shownRows.set(list, texts);
  list.replaceChildren(...texts.map((textContent) => addElement(undefined, 'div', '', { textContent })));
}

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

/** Fills a progress element. An invalid value counts as 0, an invalid maximum as 100. */
export function setProgress(bar: Element, value: unknown, max: unknown): void {
  const limit = isFiniteNumber(max) && max > 0 ? max : 100;
  setAttribute(bar, 'max', limit);
  setAttribute(bar, 'value', isFiniteNumber(value) ? Math.min(Math.max(value, 0), limit) : 0);
}
