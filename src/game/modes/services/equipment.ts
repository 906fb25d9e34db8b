// What people wear, hold and carry.
import type { QuickKey } from '#content/stock/inventory.ts';
import { OUTFITS, type Outfit } from '#content/stock/outfits.ts';
import { isColor } from '#core/checks.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { ReceiveOptions } from '#simulation/characters/receiveItems.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { Somebody } from './actorHandles.ts';
import { countOf, itemDefinition } from './itemChecks.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Without `drop`, what has no room is not made. */
export interface EquipmentServices {
  /** Dresses somebody in an outfit, by its name or its entries. What has no room is left out. */
  outfit(
    actor: Somebody,
    outfit: string | Outfit,
    options?: {
      /** 0xRRGGBB, of clothes in the colour of the team; that of their shirt when missing. */
      readonly color?: number;
      readonly rng?: () => number;
    },
  ): void;
  /** Gives a loaded gun with spare rounds, or so many of another item. Answers whether it had room. */
  give(actor: Somebody, id: string, options?: GiveOptions): boolean;
  /** Gives so many of an item. Answers how many had no room. */
  carry(actor: Somebody, id: string, count?: number, options?: ReceiveOptions): number;
  /** Gives one. Answers whether it had room. */
  add(actor: Somebody, id: string): boolean;
  /** Takes one away, from the pockets first. */
  take(actor: Somebody, id: string): boolean;
  /** Has somebody take what is on a quick key in hand. */
  select(actor: Somebody, key: QuickKey): boolean;
  has(actor: Somebody, id: string): boolean;
  /** How many are in the pockets. */
  count(actor: Somebody, id: string): number;
  /** Whether so many would have room. */
  canAdd(actor: Somebody, id: string, count: number): boolean;
  /** Puts a tool in hand, their own or a new one. */
  tool(actor: Somebody, id: string): void;
}

export interface GiveOptions extends ReceiveOptions {
  /** Rounds in the gun: a full magazine when missing. */
  readonly magazine?: number;
  /** Rounds besides: as many as the gun comes with when missing. */
  readonly reserve?: number;
}

export const equipmentFamily = ({ actor }: ServiceContext): EquipmentServices =>
  Object.freeze<EquipmentServices>({
    outfit(who, outfit, { color, rng } = {}) {
      const person = actor(who);
      const entries = outfitOf(outfit);
      if (color !== undefined && !isColor(color)) throw new Error('Unknown outfit color');
      person.wear(rollOutfit(entries, rng, color ?? person.shirt));
    },
    give(who, id, { magazine, reserve, drop = false } = {}) {
      const person = actor(who);
      const { magazine: full, startReserve = 0 } = itemDefinition(id) as {
        readonly magazine?: number;
        readonly startReserve?: number;
      };
      const rounds = magazine === undefined ? full : countOf(magazine);
      return person.give(id, rounds, reserve === undefined ? startReserve : countOf(reserve), { drop });
    },
    carry(who, id, count = 1, { drop = false } = {}) {
      const person = actor(who);
      itemDefinition(id);
      return person.carry(id, countOf(count), { drop });
    },
    add(who, id) {
      const { inv } = actor(who);
      itemDefinition(id);
      return inv.add(makeItem(id));
    },
    take(who, id) {
      const { inv } = actor(who);
      itemDefinition(id);
      if (inv.take(id, 1) > 0) return true;
      const worn = inv.all().find((item) => item.id === id);
      return worn !== undefined && inv.remove(worn);
    },
    select: (who, key) => actor(who).select(key),
    has(who, id) {
      const { inv } = actor(who);
      itemDefinition(id);
      return inv.has(id);
    },
    count(who, id) {
      const { inv } = actor(who);
      itemDefinition(id);
      return inv.count(id);
    },
    canAdd(who, id, count) {
      const { inv } = actor(who);
      itemDefinition(id);
      return inv.canAdd(id, countOf(count));
    },
    tool(who, id) {
      const person = actor(who);
      if (itemDefinition(id).kind !== 'tool') throw new Error('Expected a tool');
      if (person.inv.canCarry) takeTool(person, id);
    },
  });

function outfitOf(outfit: unknown): Outfit {
  // "colors" stands among the outfits, and is none.
  const found = typeof outfit === 'string' && outfit !== 'colors' ? OUTFITS[outfit] : outfit;
  if (!Array.isArray(found)) throw new Error('Unknown outfit');
  return found as Outfit;
}

function takeTool(person: Character, id: string): void {
  const { inv } = person;
  const before = inv.weapons.tool;
  if (before?.id !== id) {
    const own = inv.all().find((item) => item.id === id);
    if (own) inv.remove(own);
    inv.weapons.tool = own ?? makeItem(id);
    if (before && !inv.add(before)) person.dropItems([before]);
    inv.changed();
  }
  person.select('tool');
}
