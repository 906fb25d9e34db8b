// Drag and drop, without DOM: the view reports what lies under the pointer.
import { Grid, overlaps, type Turn } from '#simulation/inventory/grid.ts';
import { canInsert, insertSlots } from '#simulation/inventory/insertSlots.ts';
import type { InventoryPlace } from '#simulation/inventory/service/inventoryRequest.ts';
import type { DisplayGrid, DisplayItem } from './displayItems.ts';
import type { Operation } from './inventoryRequests.ts';

export const DRAG_START_PIXELS = 6;

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** A place that an item can be released over. */
export type DropSite =
  | { readonly kind: 'dropZone' | 'ground' }
  | { readonly kind: 'socket' | 'grid'; readonly to: InventoryPlace; readonly occupied: boolean }
  | { readonly kind: 'slot'; readonly to: InventoryPlace; readonly host: DisplayItem | undefined };

/** A drop site with its rectangle on the page. For a grid, that is the cell under the pointer. */
export type Hover = DropSite & {
  readonly box: Point & { readonly width: number; readonly height: number };
  readonly grid?: DisplayGrid | undefined;
};

export interface Drag {
  readonly item: DisplayItem;
  readonly pointerId: number;
  readonly origin: Point;
  point: Point;
  rot: Turn;
  started: boolean;
  hover: Hover | undefined;
}

/** The drop site. If the item would jut out of a grid, it lands further up or left, where that displaces nothing. */
function landingSite({ hover, item, rot }: Drag): Hover | undefined {
  if (hover?.kind !== 'grid' || !hover.grid) return hover;
  const { to, box, grid } = hover;
  const [columns, rows] = Grid.size(item, rot);
  const { x: column = 0, y: row = 0 } = to;
  const x = Math.min(column, Math.max(0, grid.w - columns));
  const y = Math.min(row, Math.max(0, grid.h - rows));
  const others = grid.items.filter((entry) => entry.item.uid !== item.uid);
  if (others.some((entry) => overlaps(item, { x, y, rot }, entry))) return hover;
  return {
    ...hover,
    to: { ...to, x, y },
    box: { ...box, x: box.x + (x - column) * box.width, y: box.y + (y - row) * box.height },
  };
}

/** The free socket for an attachment or a plate. */
const freeSocket = (host: DisplayItem, item: DisplayItem): string | undefined =>
  insertSlots(host.def).find(({ id }) => !host.inserts.get(id) && canInsert(host, id, item))?.id;

/** What releasing the drag would do. */
export function resolveDrop(drag: Drag): { operation?: Operation; status: string } {
  const hover = landingSite(drag);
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
    case 'slot': {
      const { to, host } = hover;
      const insert = host && freeSocket(host, drag.item);
      return insert
        ? {
            operation: { action: 'insert', to: { target: host.target, hostUid: host.uid, insert } },
            status: 'Insert attachment',
          }
        : { operation: { action: 'move', to }, status: host ? 'Swap  |  both items must fit' : 'Move' };
    }
    case 'grid':
      return {
        operation: { action: 'move', to: { ...hover.to, rot: drag.rot } },
        status: hover.occupied ? 'Merge or swap  |  validated on release' : 'Move',
      };
    default:
      return { status: 'Release here cancels' };
  }
}

/** The rectangle that the dragged item would take. */
export function landingBox(drag: Drag): Hover['box'] | undefined {
  const hover = landingSite(drag);
  if (hover?.kind !== 'grid') return hover?.box;
  const [columns, rows] = Grid.size(drag.item, drag.rot);
  return { ...hover.box, width: columns * hover.box.width, height: rows * hover.box.height };
}
