import { isFiniteNumber } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import { setAttribute } from './pageWrites.ts';

/** Creates an element and appends it to `parent`. */
export function addElement<Tag extends keyof HTMLElementTagNameMap>(
  parent: Element,
  tag: Tag,
  className = '',
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
): HTMLElementTagNameMap[Tag] {
  const element = parent.ownerDocument.createElement(tag);
  if (className) element.className = className;
  Object.assign(element, properties);
  parent.append(element);
  return element;
}

const styledClasses = new WeakSet<object>();

/** Adds a class's static `css` to the page, the first time only. */
export function addClassStyle({ head }: Document, Class: { readonly css: string }): void {
  if (Class.css && !styledClasses.has(Class)) addElement(head, 'style', '', { textContent: Class.css });
  styledClasses.add(Class);
}

const shownRows = new WeakMap<Element, readonly string[]>();

/** Shows one line of text for each row. The lines are rebuilt only when a text changes. */
export function setRows(list: Element, rows: readonly unknown[]): void {
  const texts = rows.map(String);
  if (sameData(shownRows.get(list) ?? [], texts)) return;
  shownRows.set(list, texts);
  list.replaceChildren();
  for (const textContent of texts) addElement(list, 'div', '', { textContent });
}

/** Fills a progress element. An invalid value counts as 0, an invalid maximum as 100. */
export function setProgress(bar: Element, value: unknown, max: unknown): void {
  const limit = isFiniteNumber(max) && max > 0 ? max : 100;
  setAttribute(bar, 'max', limit);
  setAttribute(bar, 'value', isFiniteNumber(value) ? Math.min(Math.max(value, 0), limit) : 0);
}
