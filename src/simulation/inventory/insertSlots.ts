// What can be fitted to an item: plates into a carrier, attachments onto a gun.
import { ATTACHMENT_SLOTS, MOUNT_LABELS, MOUNT_PROPS } from '#content/stock/attachmentSlots.ts';
import type {
  GunDefinition,
  ItemDefinition,
  InsertSlot as PlateSlot,
} from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';

export interface InsertSlot extends PlateSlot {
  /** The ids of the only items that it takes. */
  readonly only?: readonly string[] | undefined;
}

const NONE: readonly InsertSlot[] = Object.freeze([]);

/** The definition as its author wrote it, without what is fitted to this one gun. */
export const baseOf = (def: ItemDefinition): ItemDefinition =>
  'baseDef' in def ? (def.baseDef as GunDefinition) : def;

const gunSlots = new WeakMap<ItemDefinition, readonly InsertSlot[]>();

export function insertSlots(definition: ItemDefinition | undefined): readonly InsertSlot[] {
  if (!definition) return NONE;
  const base = baseOf(definition);
  if ('inserts' in base && base.inserts) return base.inserts;
  if (!('attachments' in base) || !base.attachments) return NONE;
  let slots = gunSlots.get(base);
  if (!slots) {
    slots = Object.freeze(slotsOfGun(base.attachments));
    gunSlots.set(base, slots);
  }
  return slots;
}

function slotsOfGun(attachments: NonNullable<GunDefinition['attachments']>): InsertSlot[] {
  const taken = Array.isArray(attachments)
    ? attachments.map((type: string) => [type, true] as const)
    : Object.entries(attachments as Readonly<Record<string, true | readonly string[]>>);
  return taken.flatMap(([type, items]) => {
    if (!items || !Object.hasOwn(ATTACHMENT_SLOTS, type)) return [];
    const { label } = ATTACHMENT_SLOTS[type as keyof typeof ATTACHMENT_SLOTS];
    return [Object.freeze({ id: type, accepts: type, label, only: items === true ? undefined : items })];
  });
}

export const insertSlot = (definition: ItemDefinition | undefined, id: string): InsertSlot | undefined =>
  insertSlots(definition).find((slot) => slot.id === id);

/** An item, as far as fitting it is concerned. */
interface Fitted {
  readonly id: string;
  readonly def: ItemDefinition;
}

/** Whether the slot is free is another question. */
export const canInsert = (host: Fitted, id: string, item: Fitted | undefined): boolean =>
  insertProblem(host, id, item) === undefined;

/** Why the item can't go into the slot of the host, if it can't. */
export function insertProblem(host: Fitted, id: string, item: Fitted | undefined): string | undefined {
  const slot = insertSlot(host.def, id);
  if (!slot || !item || item === host) return "That doesn't go there";
  return fitProblem(baseOf(host.def), slot, item.id, item.def);
}

function fitProblem(
  host: ItemDefinition,
  { id, label, accepts, only }: InsertSlot,
  itemId: string,
  item: ItemDefinition | undefined,
): string | undefined {
  if (!item) return 'Unknown item';
  if (!('fits' in item) || item.fits !== accepts) {
    return `${item.name} isn't a ${(label || accepts).toLowerCase()} part`;
  }
  if (only) {
    if (only.includes(itemId)) return undefined;
    const names = only.map(itemName).join(', ');
    return `${host.name || 'This weapon'}'s ${(label || id).toLowerCase()} only takes ${names}`;
  }
  return mountProblem(host, 'fitsMount' in item ? item.fitsMount : undefined);
}

function mountProblem(
  host: ItemDefinition,
  fitsMount: Readonly<Record<string, string | readonly string[]>> = {},
): string | undefined {
  for (const [property, values] of Object.entries(fitsMount)) {
    const wanted = [values].flat();
    const current = mountValue(host, property);
    if (current !== undefined && wanted.includes(current)) continue;
    const names = wanted.map((value) => mountLabel(property, value)).join(' or ');
    const has = current === undefined ? 'none' : mountLabel(property, current);
    return `Needs ${names} (this ${ownValue(MOUNT_PROPS, property) ?? property}: ${has})`;
  }
  return undefined;
}

function mountValue(host: ItemDefinition, property: string): string | undefined {
  if (host.kind !== 'gun') return undefined;
  return property === 'ammo' ? host.ammo : ownValue(host.mount ?? {}, property);
}

const mountLabel = (property: string, value: string): string =>
  property === 'ammo'
    ? itemName(value)
    : (ownValue(ownValue<object>(MOUNT_LABELS, property) ?? {}, value) ?? value);

const itemName = (id: string): string => ITEMS[id]?.name ?? id;

const ownValue = <Value = string>(table: object, key: string): Value | undefined =>
  Object.hasOwn(table, key) ? (table as Record<string, Value>)[key] : undefined;

/** Every slot of every item in the catalogue that the attachment fits. */
export function attachmentTargets(attachmentId: string): { id: string; slot: InsertSlot }[] {
  const attachment = ITEMS[attachmentId];
  if (attachment?.kind !== 'attachment') return [];
  return Object.keys(ITEMS).flatMap((id) => {
    const host = ITEMS[id];
    if (!host) return [];
    return insertSlots(host)
      .filter((slot) => fitProblem(host, slot, attachmentId, attachment) === undefined)
      .map((slot) => ({ id, slot }));
  });
}
