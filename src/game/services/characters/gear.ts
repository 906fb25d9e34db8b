// Armour, and the inserts and attachments of clothes and weapons.
import { INVENTORY, type WeaponSlot } from '#content/stock/inventory.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { insertProblem, insertSlots } from '#simulation/inventory/insertSlots.ts';
import { type ItemInstance, makeItem } from '#simulation/inventory/item.ts';
import { isEquipmentSlot } from '#simulation/inventory/places.ts';
import { armorStatus, protectionLayers } from '#simulation/inventory/protection.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { ActorRef } from './actorHandles.ts';
import { itemDefinition } from './itemChecks.ts';

interface Worn {
  /** Remaining protection points; defaults to full. */
  readonly durability?: number;
}

/** Current and maximum armour points. */
export interface ArmorStatus {
  readonly value: number;
  readonly max: number;
}

export interface GearServices {
  /** Whether the mode allows the character to have an item. */
  allowed(actor: ActorRef, id: string, context?: object): boolean;
  /** Equips clothing. The replaced item and its contents are stowed, or dropped if they don't fit. */
  wear(actor: ActorRef, id: string, options?: Worn): ItemInstance;
  /** Creates an item and inserts it into worn gear. */
  insert(actor: ActorRef, hostSlot: string, slot: string, id: string, options?: Worn): ItemInstance;
  status(actor: ActorRef): ArmorStatus;
  /** Fits an attachment, or the first of several that fits. Without a weapon slot, any weapon with room is used. */
  attach(actor: ActorRef, weapon: WeaponSlot | undefined, id: string | readonly string[]): ItemInstance;
  /** Moves an attachment to the pockets and returns it; undefined if there is none or no room. */
  detach(actor: ActorRef, weapon: WeaponSlot, slot: string): ItemInstance | undefined;
  /** The attachment id in each slot of the weapon (default: the held one). */
  attachments(actor: ActorRef, weapon?: WeaponSlot): Record<string, string | undefined>;
  /** Repairs worn gear, outermost first, by up to `points` in total. Returns the points repaired. */
  repair(actor: ActorRef, points?: number): number;
}

export interface GearRules {
  allowItem?(actor: Character, itemId: string, context: object): unknown;
}

export function createGearServices({ mode, actor }: ServiceContext): GearServices {
  const isAllowed = (character: Character, id: string, context: object): boolean =>
    (mode as GearRules).allowItem?.(character, id, context) !== false;
  const requireAllowed = (character: Character, id: string, action: string): void => {
    if (!isAllowed(character, id, { action })) throw new Error(`${id} isn't allowed in this mode`);
  };
  return Object.freeze<GearServices>({
    allowed(who, id, context = {}) {
      const character = actor(who);
      itemDefinition(id);
      return isAllowed(character, id, context);
    },
    wear(who, id, { durability } = {}) {
      const character = actor(who);
      const { equip } = itemDefinition(id);
      const item = makeItem(id, { durability });
      if (!character.inv.canWear(item, equip)) throw new Error(`${id} can't be worn`);
      requireAllowed(character, id, 'wear');
      putOn(character, item);
      return item;
    },
    insert(who, hostSlot, slot, id, { durability } = {}) {
      const character = actor(who);
      itemDefinition(id);
      const host = isEquipmentSlot(hostSlot) ? character.inv.slots[hostSlot] : undefined;
      if (!host) throw new Error(`Nothing worn in ${hostSlot}`);
      requireAllowed(character, id, 'insert');
      const item = makeItem(id, { durability });
      if (character.inv.insert(host, slot, item, null)) return item;
      throw new Error(`${id} doesn't go in ${hostSlot}/${slot}`);
    },
    status: (who) => armorStatus(actor(who)),
    attach(who, weapon, id) {
      const character = actor(who);
      const ids = typeof id === 'string' ? [id] : id;
      return attach(character, weapon, ids, (each) => isAllowed(character, each, { action: 'insert' }));
    },
    detach(who, weapon, slot) {
      const { inv } = actor(who);
      const host = inv.weapons[weapon];
      if (!host) throw new Error(`Nothing in ${weapon}`);
      return inv.extract(host, slot);
    },
    attachments(who, weapon) {
      const host = weapon === undefined ? inHand(actor(who)) : actor(who).inv.weapons[weapon];
      return Object.fromEntries(insertSlots(host?.def).map(({ id }) => [id, host?.inserts?.[id]?.id]));
    },
    repair: (who, points) => repair(actor(who), points),
  });
}

function putOn(character: Character, item: ItemInstance): void {
  const { inv } = character;
  const slot = item.def.equip;
  if (!isEquipmentSlot(slot)) return;
  const before = inv.slots[slot];
  inv.slots[slot] = item;
  if (before) stow(character, [before, ...emptyPockets(before)]);
  inv.changed();
}

/** Removes and returns what is in the pockets of clothes. */
export function emptyPockets({ grids = [] }: ItemInstance): ItemInstance[] {
  const loose = grids.flatMap(({ items }) => items.map(({ item }) => item));
  for (const pocket of grids) for (const item of loose) pocket.remove(item);
  return loose;
}

/** Puts items into the pockets. Those that don't fit are dropped. */
export const stow = (character: Character, items: readonly ItemInstance[]): void =>
  character.dropItems(items.filter((item) => !character.inv.add(item, { equip: false })));

/** The held weapon; undefined for claws and stones, which take no attachments. */
const inHand = ({ held, inv }: Character): ItemInstance | undefined => inv.weapons[held as WeaponSlot];

function attach(
  character: Character,
  weapon: WeaponSlot | undefined,
  ids: readonly string[],
  isAllowed: (id: string) => boolean,
): ItemInstance {
  const { inv } = character;
  const anywhere = [inHand(character), ...INVENTORY.weapons.map((slot) => inv.weapons[slot])];
  const hosts = new Set(weapon === undefined ? anywhere : [inv.weapons[weapon]]);
  let reason: string | undefined;
  for (const id of ids) {
    const definition = itemDefinition(id);
    if (definition.kind !== 'attachment') throw new Error(`${id} is not a weapon attachment`);
    if (!isAllowed(id)) {
      reason ??= `${definition.name} isn't allowed in this mode`;
      continue;
    }
    const item = makeItem(id);
    for (const host of hosts) {
      for (const slot of insertSlots(host?.def)) {
        if (!host || host.inserts?.[slot.id] || slot.accepts !== definition.fits) continue;
        const problem = insertProblem(host, slot.id, item);
        if (!problem && inv.insert(host, slot.id, item, null)) return item;
        reason ??= problem;
      }
    }
  }
  throw new Error(
    reason === undefined ? 'No weapon here has a free slot for it' : `No weapon here takes it: ${reason}`,
  );
}

function repair({ inv }: Character, points = Infinity): number {
  if (!(typeof points === 'number' && points >= 0)) throw new Error('Expected a nonnegative amount');
  let left = points;
  let repaired = 0;
  for (const { item, prot } of protectionLayers(inv)) {
    const missing = (prot.durability ?? 0) - (item.durability ?? 0);
    const part = Math.min(left, Math.max(0, missing));
    if (part <= 0) continue;
    item.durability = (item.durability ?? 0) + part;
    left -= part;
    repaired += part;
  }
  if (repaired > 0) inv.changed();
  return repaired;
}
