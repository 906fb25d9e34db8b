// Merging and consuming item stacks.
import { Grid, type GridSpot } from './grid.ts';
import { type ItemInstance, makeItem, type Pocket, stackOf } from './item.ts';
import { containersOf, findPocketed, type Holdings, isEquipmentSlot, weaponSlotsFor } from './places.ts';

/** Moves as many items as fit from one stack to another of the same kind. Returns the number moved. */
export function mergeInto(from: ItemInstance, to: ItemInstance): number {
  const part = Math.min(stackOf(to.def) - to.count, from.count);
  if (part <= 0) return 0;
  to.count += part;
  from.count -= part;
  return part;
}

/** Tops up the matching stacks that `find` visits. Returns true if the whole item was merged. */
export function topUp(
  find: (accepts: (item: ItemInstance) => boolean) => ItemInstance | undefined,
  item: ItemInstance,
): boolean {
  if (stackOf(item.def) === 1) return false;
  const last = find(
    (other) => other !== item && other.id === item.id && mergeInto(item, other) > 0 && item.count <= 0,
  );
  return last !== undefined;
}

/** The stack that an item placed at the spot would merge into. */
export function stackAt(grid: Pocket, item: ItemInstance, { x, y, rot }: GridSpot): ItemInstance | undefined {
  if (stackOf(item.def) === 1) return undefined;
  const [w, h] = Grid.size(item, rot);
  return grid.items.find(
    (entry) =>
      entry.item !== item &&
      entry.item.id === item.id &&
      entry.x >= x &&
      entry.y >= y &&
      entry.x < x + w &&
      entry.y < y + h,
  )?.item;
}

/** Consumes up to `wanted`, smallest stacks first. Returns the number consumed. */
export function useUp(grids: readonly Pocket[], id: string, wanted: number): number {
  const stacks = grids
    .flatMap((grid) => grid.items.map(({ item }) => ({ grid, item })))
    .filter(({ item }) => item.id === id)
    .sort((a, b) => a.item.count - b.item.count);
  let used = 0;
  for (const { grid, item } of stacks) {
    if (!(used < wanted)) break;
    const part = Math.min(item.count, wanted - used);
    item.count -= part;
    used += part;
    if (item.count <= 0) grid.remove(item);
  }
  return used;
}

/** Whether `count` new items would all fit. */
export function hasRoomFor(holdings: Holdings, id: string, count: number): boolean {
  const probe = makeItem(id);
  const { equip } = probe.def;
  const stack = stackOf(probe.def);
  let left = count;
  if (stack > 1) {
    findPocketed(holdings, (item) => {
      if (item.id === id) left -= Math.max(0, stack - item.count);
    });
  }
  const wearable = probe.def.kind === 'clothing' && isEquipmentSlot(equip);
  if (left > 0 && wearable && !holdings.slots[equip]) left -= stack;
  for (const slot of weaponSlotsFor(probe.def)) if (left > 0 && !holdings.weapons[slot]) left -= stack;
  for (const { grid } of containersOf(holdings)) {
    const copy = left > 0 ? grid.clone() : undefined;
    while (copy && left > 0) {
      const spot = copy.findSpot(probe);
      if (!spot) break;
      copy.place({ ...probe }, spot.x, spot.y, spot.rot);
      left -= stack;
    }
  }
  return left <= 0;
}
