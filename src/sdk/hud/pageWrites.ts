// Cached DOM writes. A HUD updates every frame and any write can trigger layout, so these skip unchanged values. They
// compare with their own last write, so no other code should write the same properties.

const written = new WeakMap<object, Map<string, unknown>>();

/** Returns a function that interns the cache keys of one kind, so that a skipped write builds no string. */
function keysOf(kind: string): (name: string) => string {
  const keys = new Map<string, string>();
  return (name) => {
    let key = keys.get(name);
    if (key === undefined) {
      key = `${kind}:${name}`;
      keys.set(name, key);
    }
    return key;
  };
}

const styleKey = keysOf('style');
const attributeKey = keysOf('attribute');
const classKey = keysOf('class');

type Missing = null | undefined;

/** `apply` is passed `name`, so that a skipped write creates no closure either. Returns whether it wrote. */
function write<Element extends object, Value>(
  element: Element | Missing,
  what: string,
  value: Value,
  apply: (element: Element, value: Value, name: string) => void,
  name = '',
): boolean {
  if (!element) return false;
  const values = written.get(element);
  if (!values) written.set(element, new Map([[what, value]]));
  else if (values.get(what) === value && (value !== undefined || values.has(what))) return false;
  else values.set(what, value);
  apply(element, value, name);
  return true;
}

type TextHolder = Pick<Node, 'textContent'> & Partial<Pick<Node, 'firstChild'>>;

const TEXT_NODE = 3;

/** Changing a lone text node is several times cheaper than replacing it. */
function applyText(element: TextHolder, text: string): void {
  const node = element.firstChild;
  if (text && node?.nodeType === TEXT_NODE && !node.nextSibling) node.nodeValue = text;
  else element.textContent = text;
}

export const setText = (element: TextHolder | Missing, value: unknown): boolean =>
  write(element, 'text', String(value ?? ''), applyText);

type Hideable = Pick<HTMLElement, 'hidden'> | Pick<SVGElement, 'toggleAttribute'>;

function applyHidden(element: Hideable, isHidden: boolean): void {
  // Drawings have no such property.
  if ('toggleAttribute' in element) element.toggleAttribute('hidden', isHidden);
  else element.hidden = isHidden;
}

export const setHidden = (element: Hideable | Missing, isHidden: unknown): boolean =>
  write(element, 'hidden', Boolean(isHidden), applyHidden);

function applyStyle({ style }: Pick<HTMLElement, 'style'>, value: string, property: string): void {
  if (property.includes('-')) style.setProperty(property, value);
  else (style as unknown as Record<string, string>)[property] = value;
}

/** Sets one inline style property, by its CSS or camel-case name. */
export const setStyle = (
  element: Pick<HTMLElement, 'style'> | Missing,
  property: string,
  value: unknown,
): boolean => write(element, styleKey(property), String(value), applyStyle, property);

type AttributeValue = string | number | boolean | undefined;

function applyAttribute(
  element: Pick<Element, 'setAttribute' | 'removeAttribute'>,
  value: AttributeValue,
  name: string,
): void {
  if (value === undefined) element.removeAttribute(name);
  else element.setAttribute(name, String(value));
}

export const setAttribute = (
  element: Pick<Element, 'setAttribute' | 'removeAttribute'> | Missing,
  name: string,
  value: AttributeValue,
): boolean => write(element, attributeKey(name), value, applyAttribute, name);

const applyClass = ({ classList }: Pick<Element, 'classList'>, isSet: boolean, name: string): void =>
  void classList.toggle(name, isSet);

export const setClass = (
  element: Pick<Element, 'classList'> | Missing,
  name: string,
  isSet: boolean,
): boolean => write(element, classKey(name), isSet, applyClass, name);

export const setDisabled = (element: Element | Missing, isDisabled: unknown): boolean =>
  setAttribute(element, 'disabled', isDisabled ? '' : undefined);

function applyHtml(element: Pick<Element, 'innerHTML'>, markup: string): void {
  element.innerHTML = markup;
}

/** Not escaped: pass text from players or packages through `esc` first. */
export const setHtml = (element: Pick<Element, 'innerHTML'> | Missing, markup: string): boolean =>
  write(element, 'html', markup, applyHtml);

/** Clears the cached values of an element that other code has changed. */
export const forget = (element: object): void => {
  written.delete(element);
};
