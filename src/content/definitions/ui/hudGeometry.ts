import type { HudPlacement } from './hudDocument.ts';

/** Pixels per design unit on a surface of this size. Portrait screens use a narrower reference width. */
export const hudUnit = (width: number, height: number): number =>
  Math.max(0.1, Math.min(width / (width < height ? 720 : 1280), height / 720));

const FRACTIONS = { left: 0, center: 0.5, right: 1, top: 0, middle: 0.5, bottom: 1 } as const;

/** An anchor's position in a box, as fractions of its width and height. */
export function hudAnchorFractions(anchor: HudPlacement): [x: number, y: number] {
  const [vertical, horizontal] = anchor.split('-') as [keyof typeof FRACTIONS, keyof typeof FRACTIONS];
  return [FRACTIONS[horizontal], FRACTIONS[vertical]];
}
