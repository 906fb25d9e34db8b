// What worn items protect from.
import { INVENTORY } from '#content/stock/inventory.ts';
import type { Protection } from '#content/stock/items/itemDefinition.ts';
import { insertSlot } from './insertSlots.ts';
import { type ItemInstance, protectionOf } from './item.ts';
import type { Holdings } from './places.ts';

/** One layer that a hit has to pass. */
export interface ProtectionLayer {
  /** Its durability is what the hit wears down. */
  readonly item: ItemInstance;
  readonly prot: Protection;
  /** Only hits from this side meet it; from all sides when absent. */
  readonly facing?: 'front' | 'back' | undefined;
  /** In place of the protection's own. */
  readonly zones?: Protection['zones'];
}

/** From the outside in: what is fitted to a piece of clothing comes before the piece itself. */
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

/** What somebody's armour still absorbs, and what it absorbed when it was new. */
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

/** Of the walking speed, with all that is worn. */
export const protectionSpeed = (inventory: Pick<Holdings, 'slots'> | undefined): number =>
  protectionLayers(inventory).reduce((speed, { prot }) => speed * (prot.speed ?? 1), 1);
