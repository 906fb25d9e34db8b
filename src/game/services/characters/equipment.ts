// What characters wear, hold and carry.
import type { QuickKey } from '#content/stock/inventory.ts';
import { type Outfit, outfitNamed } from '#content/stock/outfits.ts';
import { isColor } from '#core/checks.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ReceiveOptions } from '#simulation/characters/equipment/receiveItems.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { ActorRef } from './actorHandles.ts';
import { emptyPockets, stow } from './gear.ts';
import { countOf, itemDefinition } from './itemChecks.ts';

/**
 * Without `drop`, items that don't fit are not created. Players start without clothes, and so without pockets: dress them
 * with `outfit` first, or they get no spare ammunition.
 */
export interface EquipmentServices {
  /** Dresses a character in an outfit, given by name or as entries. Items that don't fit are skipped. */
  outfit(
    actor: ActorRef,
    outfit: string | Outfit,
    options?: {
      /** 0xRRGGBB for team-coloured clothes; defaults to the shirt colour. */
      readonly color?: number;
      readonly rng?: () => number;
    },
  ): void;
  /** Gives a loaded gun with reserve ammunition, or a quantity of another item. Returns whether it fit. */
  give(actor: ActorRef, id: string, options?: GiveOptions): boolean;
  /** Gives `count` of an item. Returns how many didn't fit. */
  carry(actor: ActorRef, id: string, count?: number, options?: ReceiveOptions): number;
  /** Gives one item. Returns whether it fit. */
  add(actor: ActorRef, id: string): boolean;
  /** Removes one item, from the pockets first. The contents of clothes are kept, or dropped if they don't fit. */
  take(actor: ActorRef, id: string): boolean;
  /** Selects the item on a quick key, such as "primary1" or "melee". */
  select(actor: ActorRef, key: QuickKey): boolean;
  has(actor: ActorRef, id: string): boolean;
  /** The quantity in the pockets. */
  count(actor: ActorRef, id: string): number;
  /** Whether `count` of the item would fit. */
  canAdd(actor: ActorRef, id: string, count: number): boolean;
  /** Equips a tool, creating it if the character has none. */
  tool(actor: ActorRef, id: string): void;
}

interface GiveOptions extends ReceiveOptions {
  /** Loaded rounds; defaults to a full magazine. */
  readonly magazine?: number;
  /** Reserve rounds; defaults to the gun's starting reserve. */
  readonly reserve?: number;
}

export const createEquipmentServices = ({ world, actor }: ServiceContext): EquipmentServices =>
  Object.freeze<EquipmentServices>({
    outfit(who, outfit, { color, rng = world.random } = {}) {
      const character = actor(who);
      const entries = outfitOf(outfit);
      if (color !== undefined && !isColor(color)) throw new Error('Unknown outfit color');
      character.wear(rollOutfit(entries, rng, color ?? character.shirt));
    },
    give(who, id, { magazine, reserve, drop = false } = {}) {
      const character = actor(who);
      const definition = itemDefinition(id);
      // Shops charge nothing for a gun that doesn't fit, so its spare rounds must not arrive either.
      if (definition.kind === 'gun' && !drop && !character.inv.canAdd(id)) return false;
      const { magazine: full, startReserve = 0 } = definition as {
        readonly magazine?: number;
        readonly startReserve?: number;
      };
      const rounds = magazine === undefined ? full : countOf(magazine);
      return character.give(id, rounds, reserve === undefined ? startReserve : countOf(reserve), { drop });
    },
    carry(who, id, count = 1, { drop = false } = {}) {
      const character = actor(who);
      itemDefinition(id);
      return character.carry(id, countOf(count), { drop });
    },
    add(who, id) {
      const { inv } = actor(who);
      itemDefinition(id);
      return inv.add(makeItem(id));
    },
    take(who, id) {
      const character = actor(who);
      const { inv } = character;
      itemDefinition(id);
      const bag = inv.pocketed().find((item) => item.id === id && item.grids?.length);
      if (!bag && inv.take(id, 1) > 0) return true;
      const whole = bag ?? inv.all().find((item) => item.id === id);
      if (!whole || !inv.remove(whole)) return false;
      stow(character, emptyPockets(whole));
      return true;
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
      const character = actor(who);
      if (itemDefinition(id).kind !== 'tool') throw new Error('Expected a tool');
      if (character.inv.canCarry) takeTool(character, id);
    },
  });

function outfitOf(outfit: unknown): Outfit {
  const found = typeof outfit === 'string' ? outfitNamed(outfit) : outfit;
  if (!Array.isArray(found)) throw new Error('Unknown outfit', { cause: String(outfit) });
  return found as Outfit;
}

function takeTool(character: Character, id: string): void {
  const { inv } = character;
  const before = inv.weapons.tool;
  if (before?.id !== id) {
    const own = inv.all().find((item) => item.id === id);
    if (own) inv.remove(own);
    inv.weapons.tool = own ?? makeItem(id);
    if (before && !inv.add(before)) character.dropItems([before]);
    inv.changed();
  }
  character.select('tool');
}
