// Drag and drop, without DOM: the view reports what lies under the pointer.
import { Grid, type Turn } from '#simulation/inventory/grid.ts';
import type { InventoryPlace } from '#simulation/inventory/service/inventoryRequest.ts';
import type { DisplayItem } from './displayItems.ts';
import type { Operation } from './inventoryRequests.ts';

export const DRAG_START_PIXELS = 6;

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** A place that an item can be released over. */
export type DropSite =
  | { readonly kind: 'dropZone' | 'ground' }
  | { readonly kind: 'socket' | 'slot' | 'grid'; readonly to: InventoryPlace; readonly occupied: boolean };

/** A drop site with its rectangle on the page. For a grid, that is the cell under the pointer. */
export type Hover = DropSite & { readonly box: Point & { readonly width: number; readonly height: number } };

export interface Drag {
  readonly item: DisplayItem;
  readonly pointerId: number;
  readonly origin: Point;
  point: Point;
  rot: Turn;
  started: boolean;
  hover: Hover | undefined;
}

/** What releasing the drag would do. */
export function resolveDrop({ hover, rot }: Drag): { operation?: Operation; status: string } {
  switch (hover?.kind) {
    case 'dropZone':
      return { operation: { action: 'drop' }, status: 'Drop on ground' };
    case 'ground':
      return { operation: { action: 'drop' }, status: 'Drop on the ground' };
    case 'socket':
      return {
        operation: { action: 'insert', to: hover.to },
        status: hover.occupied ? 'Cannot fit - attachment slot occupied' : 'Insert attachment',
      };
    case 'slot':
      return {
        operation: { action: 'move', to: hover.to },
        status: hover.occupied ? 'Swap  |  both items must fit' : 'Move',
      };
    case 'grid':
      return {
        operation: { action: 'move', to: { ...hover.to, rot } },
        status: hover.occupied ? 'Merge or swap  |  validated on release' : 'Move',
      };
    default:
      return { status: 'Release here cancels' };
  }
}

/** The rectangle that the dragged item would take. */
export function landingBox({ hover, item, rot }: Drag): Hover['box'] | undefined {
  if (hover?.kind !== 'grid') return hover?.box;
  const [columns, rows] = Grid.size(item, rot);
  return { ...hover.box, width: columns * hover.box.width, height: rows * hover.box.height };
}
