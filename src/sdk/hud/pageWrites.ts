// A HUD is drawn anew every frame, and every write can have the page laid out again: these write only what is new. They
// compare with what they last wrote, so whatever they write to an element should be written by nobody else.

const written = new WeakMap<object, Map<string, unknown>>();

type Missing = null | undefined;

/** Answers whether it wrote. */
function write<Element extends object, Value>(
  element: Element | Missing,
  what: string,
  value: Value,
  apply: (element: Element, value: Value) => void,
): boolean {
  if (!element) return false;
  const values = written.get(element) ?? new Map<string, unknown>();
  if (values.has(what) && values.get(what) === value) return false;
  written.set(element, values.set(what, value));
  apply(element, value);
  return true;
}

export const setText = (element: Pick<Node, 'textContent'> | Missing, value: unknown): boolean =>
  write(element, 'text', String(value ?? ''), (target, text) => {
    target.textContent = text;
  });

export const setHidden = (element: Pick<HTMLElement, 'hidden'> | Missing, isHidden: unknown): boolean =>
  write(element, 'hidden', Boolean(isHidden), (target, hidden) => {
    target.hidden = hidden;
  });

/** One property of its own style, in the words of style sheets or of scripts. */
export const setStyle = (
  element: Pick<HTMLElement, 'style'> | Missing,
  property: string,
  value: unknown,
): boolean =>
  write(element, `style:${property}`, String(value), ({ style }, text) => {
    if (property.includes('-')) style.setProperty(property, text);
    else Object.assign(style, { [property]: text });
  });

/** The markup is the caller's: what players or packages wrote goes through `esc` first. */
export const setHtml = (element: Pick<Element, 'innerHTML'> | Missing, markup: string): boolean =>
  write(element, 'html', markup, (target, html) => {
    target.innerHTML = html;
  });

/** Forgets what was written to an element that somebody else has changed. */
export const forget = (element: object): void => {
  written.delete(element);
};
