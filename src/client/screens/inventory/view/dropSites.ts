// Finds the drop site under the pointer. Components register their elements with a ref.
import { clamp } from '#core/math.ts';
import type { DropSite, Hover, Point } from '../drag.ts';

interface Registration {
  readonly site: DropSite;
  /** For a grid: its size in cells. */
  readonly cells?: { readonly w: number; readonly h: number } | undefined;
}

const sites = new WeakMap<Element, Registration>();

/** A `ref` that makes its element a drop site. */
export const dropSite =
  (site: DropSite, cells?: Registration['cells']) =>
  (element: Element | null): void => {
    if (element) sites.set(element, { site, cells });
  };

export function hoverAt(point: Point): Hover | undefined {
  const hit = document.elementFromPoint(point.x, point.y);
  for (let element = hit; element; element = element.parentElement) {
    const { site, cells } = sites.get(element) ?? {};
    if (!site) continue;
    const { x, y, width, height } = element.getBoundingClientRect();
    if (site.kind !== 'grid' || !cells) return { ...site, box: { x, y, width, height } };
    // Measured, because the panel may be scaled.
    const cell = width / cells.w;
    const column = clamp(Math.floor((point.x - x) / cell), 0, cells.w - 1);
    const row = clamp(Math.floor((point.y - y) / cell), 0, cells.h - 1);
    return {
      kind: 'grid',
      to: { ...site.to, x: column, y: row },
      occupied: hit?.closest('.inv-tile') !== null,
      box: { x: x + column * cell, y: y + row * cell, width: cell, height: cell },
    };
  }
  return undefined;
}
