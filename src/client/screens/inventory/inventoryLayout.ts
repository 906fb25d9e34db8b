import { clamp } from '#core/math.ts';

export interface InventoryLayout {
  readonly compact: boolean;
  /** The side of a grid cell, in pixels. */
  readonly cell: number;
}

export function inventoryLayout(windowWidth: number, windowHeight: number): InventoryLayout {
  const compact = windowWidth < 1050 || windowHeight < 550;
  return { compact, cell: compact ? 28 : clamp(Math.floor((windowHeight - 180) / 12), 32, 46) };
}
