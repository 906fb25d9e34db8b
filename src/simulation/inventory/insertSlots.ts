// Insert slots: plates in a carrier, attachments on a gun.
import { ATTACHMENT_SLOTS, MOUNT_LABELS, MOUNT_PROPS } from '#content/stock/attachmentSlots.ts';
import type {
  GunDefinition,
  ItemDefinition,
  InsertSlot as PlateSlot,
} from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { ownValue } from '#core/plainData.ts';

export interface InsertSlot extends PlateSlot {
  /** An allowlist of item ids. */
  readonly only?: readonly string[] | undefined;
}

const NONE: readonly InsertSlot[] = Object.freeze([]);

/** The base definition, without attachment effects. */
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

/** The part of an item that compatibility checks need. */
interface Fitted {
  readonly id: string;
  readonly def: ItemDefinition;
}

/** Checks compatibility only, not whether the slot is free. */
export const canInsert = (host: Fitted, id: string, item: Fitted | undefined): boolean =>
  insertProblem(host, id, item) === undefined;

/** Returns why the item doesn't fit the host's slot, or undefined if it does. */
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
  return property === 'ammo' ? host.ammo : ownValue(host.mount, property);
}

const mountLabel = (property: string, value: string): string =>
  property === 'ammo' ? itemName(value) : (ownValue(ownValue(MOUNT_LABELS, property), value) ?? value);

const itemName = (id: string): string => ITEMS[id]?.name ?? id;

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
