import type { Page } from 'playwright-core';

interface Options {
  /** Selects the elements whose texts are checked against each other. */
  readonly within: string;
  /** Selects elements that may lie over others, such as labels in the world. */
  readonly except?: string;
}

/** Describes each shown text that is too small, cut, covered or broken inside a word. */
export const unreadableTexts = (page: Page, { within, except = 'none' }: Options): Promise<string[]> =>
  page.evaluate(findUnreadableTexts, { within, except });

/** Runs in the page. */
function findUnreadableTexts({ within, except }: Required<Options>): string[] {
  const MIN_PIXELS = 11;
  const TOLERANCE = 1.5;
  const faults = new Set<string>();
  const lines: { readonly element: Element; readonly text: string; readonly box: DOMRect }[] = [];
  const panels: { readonly element: Element; readonly box: DOMRect }[] = [];

  function intersection(a: DOMRect, b: DOMRect): DOMRect {
    const [left, top] = [Math.max(a.left, b.left), Math.max(a.top, b.top)];
    return new DOMRect(
      left,
      top,
      Math.max(0, Math.min(a.right, b.right) - left),
      Math.max(0, Math.min(a.bottom, b.bottom) - top),
    );
  }
  const overlap = (a: DOMRect, b: DOMRect): boolean => {
    const { width, height } = intersection(a, b);
    return width > TOLERANCE && height > TOLERANCE;
  };
  const contains = (outer: DOMRect, inner: DOMRect): boolean => {
    const { width, height } = intersection(outer, inner);
    return width > inner.width - TOLERANCE && height > inner.height - TOLERANCE;
  };

  /** Up to the page, or to the modal dialog, which nothing outside it clips. */
  function ancestorsOf(element: Element): Element[] {
    const { parentElement } = element;
    return parentElement && !element.matches(':modal') ? [element, ...ancestorsOf(parentElement)] : [element];
  }
  /** What cuts off the element's content. An absolutely positioned element escapes the unpositioned ones. */
  function clipsOf(element: Element): Element[] {
    let position = 'static';
    return ancestorsOf(element).filter((ancestor) => {
      const style = getComputedStyle(ancestor);
      if (position === 'fixed' || (position === 'absolute' && style.position === 'static')) return false;
      position = style.position;
      return style.overflowY !== 'visible';
    });
  }
  const canScroll = (element: Element): boolean =>
    element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY);

  /** The lines of a range, without the leading above and below the letters. */
  function linesOf(range: Range): DOMRect[] {
    return [...range.getClientRects()]
      .filter(({ width }) => width > 0)
      .map(({ x, y, width, height }) => new DOMRect(x, y + 0.2 * height, width, 0.6 * height));
  }

  function checkText(node: Text, element: Element, clips: readonly Element[]): void {
    const text = node.data.trim();
    const range = document.createRange();
    range.selectNodeContents(node);
    const boxes = linesOf(range);
    const scales = ancestorsOf(element).map((it) => Number(getComputedStyle(it).scale) || 1);
    const size = scales.reduce(
      (pixels, scale) => pixels * scale,
      Number.parseFloat(getComputedStyle(element).fontSize),
    );
    if (size < MIN_PIXELS - 0.05) faults.add(`"${text}" has ${size.toFixed(1)} px`);
    for (const { 0: word, index } of node.data.matchAll(/[^\s/–-]+/g)) {
      range.setStart(node, index);
      range.setEnd(node, index + word.length);
      if (new Set(linesOf(range).map(({ top }) => Math.round(top))).size > 1)
        faults.add(`"${word}" is broken`);
    }
    // A person can scroll into view what is outside a scroller.
    const scroller = clips.findIndex(canScroll);
    const frames = clips
      .slice(0, scroller < 0 ? undefined : scroller)
      .map((clip) => clip.getBoundingClientRect());
    if (scroller < 0) frames.push(new DOMRect(0, 0, innerWidth, innerHeight));
    if (!boxes.every((box) => frames.every((frame) => contains(frame, box)))) faults.add(`"${text}" is cut`);
    if (scroller < 0) for (const box of boxes) lines.push({ element, text, box });
  }

  /** Whether the panel is painted over the text where the two meet. */
  function covers(panel: Element, text: Element, { x, y, width, height }: DOMRect): boolean {
    const stack = document.elementsFromPoint(x + width / 2, y + height / 2);
    return stack.indexOf(panel) < stack.indexOf(text);
  }

  for (const element of document.querySelectorAll(`:is(${within}), :is(${within}) *`)) {
    const isShown = element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    if (!isShown || element.closest(except)) continue;
    const clips = clipsOf(element);
    const box = clips
      .map((it) => it.getBoundingClientRect())
      .reduce(intersection, element.getBoundingClientRect());
    const isTransparent = /[,/] 0\)$/.test(getComputedStyle(element).backgroundColor);
    if (!isTransparent && box.width < innerWidth) panels.push({ element, box });
    for (const node of element.childNodes) {
      if (node instanceof Text && node.data.trim()) checkText(node, element, clips);
    }
  }
  // The HUD lets the pointer through, and would be missing from `elementsFromPoint`.
  const allHit = document.head.appendChild(document.createElement('style'));
  allHit.textContent = '* { pointer-events: auto !important }';
  for (const { element, text, box } of lines) {
    for (const line of lines) {
      if (line.text !== text && overlap(box, line.box)) faults.add(`"${text}" lies on "${line.text}"`);
    }
    for (const panel of panels) {
      const isOwn = panel.element.contains(element) || element.contains(panel.element);
      if (isOwn || !overlap(box, panel.box)) continue;
      const name = panel.element.id || panel.element.className || panel.element.tagName;
      if (covers(panel.element, element, intersection(box, panel.box)))
        faults.add(`"${text}" is under ${name}`);
      else if (!contains(panel.box, box)) faults.add(`"${text}" lies across ${name}`);
    }
  }
  allHit.remove();
  return [...faults];
}
