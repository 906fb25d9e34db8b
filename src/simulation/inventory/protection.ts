// The protection given by worn items.
import { INVENTORY } from '#content/stock/inventory.ts';
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { insertSlot } from './insertSlots.ts';
import { type ItemInstance, protectionOf } from './item.ts';
import type { Holdings } from './places.ts';

/** One layer that damage passes through. */
export interface ProtectionLayer {
  /** The item that loses durability. */
  readonly item: ItemInstance;
  readonly prot: Protection;
  /** The only side that it covers; all sides by default. */
  readonly facing?: 'front' | 'back' | undefined;
  /** Overrides the protection's own zones. */
  readonly zones?: Protection['zones'];
}

/** Outermost first: a garment's inserts come before the garment. */
export function protectionLayers(inventory: Pick<Holdings, 'slots'> | undefined): ProtectionLayer[] {
  const layers: ProtectionLayer[] = [];
  if (!inventory) return layers;
  for (const name of INVENTORY.slots) {
    const worn = inventory.slots[name];
    if (!worn) continue;
    for (const id in worn.inserts) {
      const item = worn.inserts[id];
      const prot = item && protectionOf(item.def);
      if (!prot) continue;
      const slot = insertSlot(worn.def, id);
      layers.push({ item, prot, facing: slot?.facing, zones: slot?.zones });
    }
    const prot = protectionOf(worn.def);
    if (prot) layers.push({ item: worn, prot });
  }
  return layers;
}

interface Armored {
  readonly armor?: number;
  readonly armorMax?: number;
  readonly roleDef?: object | undefined;
  readonly inv?: Pick<Holdings, 'slots'>;
}

/** The remaining and maximum armour points, including worn protection. */
export function armorStatus({ armor, armorMax, roleDef, inv }: Armored): { value: number; max: number } {
  const ofRole = roleDef && 'armor' in roleDef ? Number(roleDef.armor) : 0;
  let value = Math.max(0, armor || 0);
  let max = Math.max(0, armorMax || ofRole || 0);
  for (const { item, prot } of protectionLayers(inv)) {
    value += Math.max(0, item.durability ?? 0);
    max += prot.durability ?? 0;
  }
  return { value, max };
}

/** The walk speed multiplier of all worn protection. */
export const protectionSpeed = (inventory: Pick<Holdings, 'slots'> | undefined): number =>
  protectionLayers(inventory).reduce((speed, { prot }) => speed * (prot.speed ?? 1), 1);
