import { makeElement } from '../ui/makeElement.ts';

/** An element of `index.html`. */
export function pageElement(id: string): HTMLElement {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "${id}"`);
  return element;
}

/** Adds an empty element to the page, for a view to render into. */
export const addViewHost = (): HTMLElement => document.body.appendChild(makeElement(document, 'div'));
