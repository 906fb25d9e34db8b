import { isCharacterModel } from '#content/characters/characterModels.ts';
import { type EquipmentSlot, INVENTORY } from '#content/stock/inventory.ts';
import type { ClothingDefinition, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { fieldsOf } from '#core/plainData.ts';
import { Inventory } from '#simulation/inventory/inventory.ts';
import { type ItemInstance, makeItem } from '#simulation/inventory/item.ts';
import { isEquipmentSlot } from '#simulation/inventory/places.ts';
import { Store } from '../../ui/store.ts';

const MAX_COLOR = 0xffffff;
const MAX_PIECES = 32;
const MAX_PIECE_LENGTH = 80;

export type Wearable = ClothingDefinition & { readonly equip: EquipmentSlot };

export interface OutfitEntry {
  readonly id: string;
  /** 0xRRGGBB; without it the item has its own colour. */
  readonly color?: number;
  readonly pieces?: readonly string[];
}

export interface OutfitPreset {
  readonly version: 1;
  readonly modelId: string;
  readonly outfit: readonly OutfitEntry[];
}

const isWearable = (def: ItemDefinition | undefined): def is Wearable =>
  def?.kind === 'clothing' && isEquipmentSlot(def.equip);
const isColor = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= MAX_COLOR;
const isPieceList = (value: unknown): value is string[] =>
  Array.isArray(value) &&
  value.length <= MAX_PIECES &&
  value.every((piece) => typeof piece === 'string' && piece.length <= MAX_PIECE_LENGTH);

/** The model and outfit of the Character Workshop. It belongs to no world. An operation that throws changes nothing. */
export class WorkshopState extends Store {
  modelId = 'casual';
  inv = new Inventory();

  /** The clothing that can be tried on, by slot and then by name. */
  catalog({ slot = '', search = '' } = {}): [id: string, def: Wearable][] {
    const wanted = search.trim().toLowerCase();
    const order = ({ equip }: Wearable): number => INVENTORY.slots.indexOf(equip);
    return Object.entries<ItemDefinition | undefined>(ITEMS)
      .filter((entry): entry is [string, Wearable] => isWearable(entry[1]))
      .filter(([, { equip }]) => !slot || equip === slot)
      .filter(([id, { name, equip }]) => `${id} ${name} ${equip}`.toLowerCase().includes(wanted))
      .sort(([, a], [, b]) => order(a) - order(b) || a.name.localeCompare(b.name));
  }

  /** Puts a new item into its slot, in place of what was there. */
  equip(id: string, { color, pieces }: Omit<OutfitEntry, 'id'> = {}): ItemInstance {
    const def = ITEMS[id];
    if (!isWearable(def)) throw new Error('Choose a registered clothing or gear item');
    const item = makeItem(id, { color, pieces: pieces && [...pieces] });
    this.inv.slots[def.equip] = item;
    this.#changed();
    return item;
  }

  /** Without a colour, the item gets its own back. */
  tint(item: ItemInstance, color: number | undefined): void {
    item.color = color;
    this.#changed();
  }

  remove(slot: EquipmentSlot): void {
    this.inv.slots[slot] = undefined;
    this.#changed();
  }

  clear(): void {
    this.inv = new Inventory();
    this.#changed();
  }

  setModel(id: string): void {
    if (!isCharacterModel(id)) throw new Error(`Unknown character model: ${id}`);
    this.modelId = id;
    this.#changed();
  }

  exportPreset(): OutfitPreset {
    const outfit = INVENTORY.slots
      .flatMap((slot) => this.inv.slots[slot] ?? [])
      .map(({ id, color, pieces }) => ({
        id,
        ...(color !== undefined && { color }),
        ...(pieces && { pieces: [...pieces] }),
      }));
    return { version: 1, modelId: this.modelId, outfit };
  }

  loadPreset(data: unknown): void {
    const { version, modelId, outfit } = fieldsOf(data);
    if (
      version !== 1 ||
      !isCharacterModel(modelId) ||
      !Array.isArray(outfit) ||
      outfit.length > INVENTORY.slots.length
    ) {
      throw new Error('Invalid outfit preset or missing model');
    }
    const next = new WorkshopState();
    for (const entry of outfit) {
      const { id, color, pieces } = fieldsOf(entry);
      const def = typeof id === 'string' ? ITEMS[id] : undefined;
      if (!isWearable(def) || next.inv.slots[def.equip]) {
        throw new Error(`Missing clothing or duplicate equipment slot: ${id}`);
      }
      if (color !== undefined && !isColor(color)) throw new Error('Invalid clothing color');
      if (pieces !== undefined && !isPieceList(pieces)) throw new Error('Invalid gear pieces');
      next.equip(String(id), { color, pieces });
    }
    this.modelId = modelId;
    this.inv = next.inv;
    this.#changed();
  }

  #changed(): void {
    this.inv.changed();
    this.notify();
  }
}
