import type { HudElement, HudFlow } from '#content/definitions/ui/hudDocument.ts';
import { hudAnchorFractions } from '#content/definitions/ui/hudGeometry.ts';
import { clamp } from '#core/math.ts';

export type DragPatch = Partial<Pick<HudElement, 'x' | 'y' | 'width' | 'height'>>;

export interface DragStart {
  readonly element: HudElement;
  readonly parentFlow: HudFlow;
  readonly resize: boolean;
}

/** The settings after a drag by dx and dy design units. Resizing keeps the top left corner still. */
export function dragPatch({ element, parentFlow, resize }: DragStart, dx: number, dy: number): DragPatch {
  const { x, y, anchor } = element;
  if (!resize) return { x: Math.round(x + dx), y: Math.round(y + dy) };
  const width = Math.round(clamp(element.width + dx, 12, 1280));
  const height = Math.round(clamp(element.height + dy, 12, 720));
  if (parentFlow !== 'free') return { width, height };
  const [across, down] = hudAnchorFractions(anchor);
  return {
    width,
    height,
    x: Math.round(x + (width - element.width) * across),
    y: Math.round(y + (height - element.height) * down),
  };
}
