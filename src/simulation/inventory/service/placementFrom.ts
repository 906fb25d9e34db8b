import type { Turn } from '../grid.ts';
import type { Inventory, Placement } from '../inventory.ts';
import type { ItemInstance } from '../item.ts';
import { Refused } from '../transaction.ts';

/** Validates and returns the placement that a request specifies, if any. */
export function placementFrom(
  to: Readonly<Record<string, unknown>>,
  inventory: Inventory,
  item: ItemInstance,
): Placement | undefined {
  const { slot, weapon, containerUid, gridIndex = 0, x, y, rot = 0 } = to;
  if (typeof slot === 'string') return { slot };
  if (typeof weapon === 'string') return { weapon };
  if (containerUid === undefined) return undefined;
  const container = inventory.all().find(({ uid }) => uid === containerUid);
  const grid = container?.grids?.find((_, index) => index === gridIndex);
  if (!grid) throw new Refused('That container is no longer available');
  if (x === undefined) {
    const spot = grid.findSpot(item);
    if (!spot) throw new Refused('No room in that container');
    return { grid, ...spot };
  }
  if (!Number.isInteger(x) || !Number.isInteger(y) || (rot !== 0 && rot !== 1)) {
    throw new Refused('Invalid grid placement');
  }
  return { grid, x: Number(x), y: Number(y), rot: rot as Turn };
}
