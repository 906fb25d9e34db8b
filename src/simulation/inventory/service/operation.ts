// The manual item operations. They run in a transaction, so a refusal is rolled back.
import { INVENTORY } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import { canInsert } from '../insertSlots.ts';
import type { Inventory, Placement } from '../inventory.ts';
import { type ItemInstance, makeItem, type Pocket, stackOf } from '../item.ts';
import { moveOrSwap, occupiedAt, type Success, succeed } from '../moveOrSwap.ts';
import { stacksOf } from '../pickups/bundle.ts';
import { inside, weaponSlotsFor } from '../places.ts';
import { inventoryTransaction, type Refusal, Refused } from '../transaction.ts';
import { placementFrom } from './placementFrom.ts';
import type { ResolvedTarget } from './resolveTarget.ts';
import type { InventoryOwner, InventoryWorld } from './serviceWorld.ts';

export interface Operation {
  readonly action: unknown;
  readonly actor: InventoryOwner;
  readonly item: ItemInstance;
  readonly source: ResolvedTarget;
  readonly destination: ResolvedTarget;
  /** The pockets of the bag in the destination pile that the actor is looking into. */
  readonly opened: readonly Pocket[] | undefined;
  /** The requested placement, not yet validated. */
  readonly to: Readonly<Record<string, unknown>>;
  /** How many to split off. */
  readonly count: unknown;
  readonly world: InventoryWorld;
}

/** Also drops the rounds that neither the gun nor the pockets have room for without its extended magazine. */
export function operate(operation: Operation): Success | Refusal {
  const { actor, item, source, world } = operation;
  const place = source.inv.locate(item);
  const gun = place?.type === 'insert' && !source.pile ? place.host : undefined;
  const ammo = gun?.def.kind === 'gun' ? gun.def.ammo : '';
  const rounds = (): number => (ITEMS[ammo] ? (gun?.ammo ?? 0) + source.inv.count(ammo) : 0);
  const before = rounds();
  const result = perform(operation);
  if (result.ok && rounds() < before) world.pickups.drop(actor, stacksOf(ammo, before - rounds()));
  return result;
}

function perform(operation: Operation): Success | Refusal {
  switch (operation.action) {
    case 'split':
      return split(operation);
    case 'drop':
      return drop(operation);
    case 'insert':
      return insert(operation);
    case 'extract':
      return extract(operation);
    case 'equip':
      return equip(operation);
    case 'move':
    case 'quick':
      return move(operation, placementFrom(operation.to, operation.destination.inv, operation.item));
    default:
      throw new Refused('Unknown inventory action');
  }
}

/** The pile's list, if the item lies loose in it. */
const looseIn = ({ pile }: ResolvedTarget, item: ItemInstance): ItemInstance[] | undefined =>
  pile?.items.includes(item) ? pile.items : undefined;

function split({ item, count, source, destination, to }: Operation): Success | Refusal {
  if (
    !(Number.isInteger(count) && Number(count) > 0 && Number(count) < item.count && stackOf(item.def) > 1)
  ) {
    throw new Refused('Choose a smaller positive stack amount');
  }
  const part = makeItem(item.id, { count: Number(count) });
  item.count -= part.count;
  source.inv.changed();
  const where = placementFrom(to, destination.inv, part) ?? firstFree(destination.inv.grids(), part);
  if (!where) throw new Refused('No empty space for the split stack');
  const result = moveOrSwap(part, undefined, destination.inv, where, looseIn(source, item));
  // After a partial merge, return the remainder to the original stack.
  if (part.count > 0 && !destination.inv.locate(part)) item.count += part.count;
  return result;
}

function firstFree(grids: readonly Pocket[], item: ItemInstance): Placement | undefined {
  for (const grid of grids) {
    const spot = inside(grid, item) ? undefined : grid.findSpot(item);
    if (spot) return { grid, ...spot };
  }
  return undefined;
}

function drop({ item, actor, source, world }: Operation): Success {
  if (looseIn(source, item)) throw new Refused('Item is already on the ground');
  source.inv.remove(item);
  world.pickups.drop(actor, [item]);
  return succeed('Drop');
}

function insert(operation: Operation): Success {
  const { destination, to } = operation;
  const host = destination.inv.all().find(({ uid }) => uid === to.hostUid);
  if (!host || typeof to.insert !== 'string' || !fitInto(operation, destination.inv, host, to.insert)) {
    throw new Refused('Attachment does not fit');
  }
  return succeed('Insert');
}

/** Inserts the item, if the mode allows it. Returns whether it fits. */
function fitInto(operation: Operation, inv: Inventory, host: ItemInstance, slot: string): boolean {
  const { actor, item, source, world } = operation;
  const context = { action: 'insert', host: host.id };
  const isAllowed = () => world.mode?.allowItem?.(actor, item.id, context) !== false;
  if (!world.guard.run('The hook "allowItem"', isAllowed, false))
    throw new Refused(`${item.def.name} isn't allowed in this mode`);
  return inv.insert(host, slot, item, source.inv);
}

function extract({ item, source }: Operation): Success {
  const place = source.inv.locate(item);
  if (place?.type !== 'insert') throw new Refused('Item is not an attachment');
  if (!source.inv.extract(place.host, place.key)) throw new Refused('No room for attachment');
  return succeed('Remove attachment');
}

function equip(operation: Operation): Success | Refusal {
  const { item, actor, source, destination } = operation;
  const place = source.inv.locate(item);
  if (place?.type === 'insert') return extract(operation);
  if ('fits' in item.def) return fitAnywhere(operation);
  if (source.inv === actor.inv && (place?.type === 'slot' || place?.type === 'weapon')) {
    const where = firstFree(actor.inv.grids(), item);
    if (!where) throw new Refused('No room to unequip this item');
    return move(operation, where);
  }
  if (item.def.kind === 'clothing') return takeUp(operation, { slot: item.def.equip ?? '' });
  const slots = weaponSlotsFor(item.def);
  // Without a free slot, it swaps with the first one's weapon.
  const weapon = slots.find((slot) => !destination.inv.weapons[slot]) ?? slots[0] ?? '';
  return takeUp(operation, { weapon });
}

/**
 * Puts the item on, or takes it in hand. If the pocket that it was in is too small for what it replaces, that goes into
 * another one: a small pocket can hold a medical kit, but no tool gun.
 */
function takeUp(operation: Operation, where: Placement): Success | Refusal {
  const { item, source, destination } = operation;
  const { inv } = source;
  const swap = () => move(operation, where);
  const result = inventoryTransaction([inv, destination.inv], [source.pile?.items], swap);
  const [other] = occupiedAt(destination.inv, item, where);
  if (result.ok || !other || inv !== destination.inv) return result;
  const spot = firstFree(inv.grids(), other);
  return spot && inv.moveTo(other, spot, inv) ? swap() : result;
}

/** Inserts the item into the first compatible weapon, or else worn item. */
function fitAnywhere(operation: Operation): Success {
  const { item, actor } = operation;
  const { slots, weapons } = actor.inv;
  for (const host of [
    ...INVENTORY.weapons.map((key) => weapons[key]),
    ...INVENTORY.slots.map((key) => slots[key]),
  ]) {
    for (const key of Object.keys(host?.inserts ?? {})) {
      if (!host || host.inserts?.[key] || !canInsert(host, key, item)) continue;
      if (!fitInto(operation, actor.inv, host, key)) throw new Refused('Attachment could not be inserted');
      return succeed('Insert');
    }
  }
  throw new Refused('No compatible free attachment slot');
}

function move(
  { item, source, destination, opened }: Operation,
  where: Placement | undefined,
): Success | Refusal {
  if (where) return moveOrSwap(item, source.inv, destination.inv, where, looseIn(source, item));
  source.inv.remove(item);
  if (destination.pile && !opened?.length) {
    destination.pile.items.push(item);
    destination.inv.changed();
  } else if (!destination.inv.add(item, opened && { grids: opened }))
    throw new Refused('No room in that inventory');
  return succeed('Transfer');
}
