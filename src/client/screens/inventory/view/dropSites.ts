// Finds the drop site under the pointer. Components register their elements with a ref.
import { clamp } from '#core/math.ts';
import type { DropSite, Hover, Point } from '../drag.ts';

interface Registration {
  readonly site: DropSite;
  readonly grid?: Hover['grid'];
}

const sites = new WeakMap<Element, Registration>();

/** A `ref` that makes its element a drop site. */
export const dropSite =
  (site: DropSite, grid?: Registration['grid']) =>
  (element: Element | null): void => {
    if (element) sites.set(element, { site, grid });
  };

export function hoverAt(point: Point): Hover | undefined {
  const hit = document.elementFromPoint(point.x, point.y);
  for (let element = hit; element; element = element.parentElement) {
    const { site, grid } = sites.get(element) ?? {};
    if (!site) continue;
    const { x, y, width, height } = element.getBoundingClientRect();
    if (site.kind !== 'grid' || !grid) return { ...site, box: { x, y, width, height } };
    // Measured, because the panel may be scaled.
    const cell = width / grid.w;
    const column = clamp(Math.floor((point.x - x) / cell), 0, grid.w - 1);
    const row = clamp(Math.floor((point.y - y) / cell), 0, grid.h - 1);
    return {
      kind: 'grid',
      to: { ...site.to, x: column, y: row },
      occupied: hit?.closest('.inv-tile') !== null,
      box: { x: x + column * cell, y: y + row * cell, width: cell, height: cell },
      grid,
    };
  }
  return undefined;
}
