// A model for any item: its own, or a generic one for its kind.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { Group, type Object3D } from '#scene/three.ts';
import { decorateAlone, decorateGun } from '../attachments/decorateGun.ts';
import { recordSockets } from '../attachments/mounts.ts';
import { buildItemModel, ITEM_MODELS } from './itemModels.ts';
import { ammunition } from './pickups/ammunition.ts';
import { clothing } from './pickups/clothing.ts';
import { parcel, stones } from './pickups/generic.ts';
import { armorPlate } from './pickups/plates.ts';

/** An item instance or a catalogue entry. */
export interface ShownItem {
  readonly id?: string;
  readonly def: ItemDefinition;
  /** 0xRRGGBB; overrides the definition's colour. */
  readonly color?: number | undefined;
}

const DEFAULT_COLOR = 0x8a8478;
const STONE = 0x7d7a73;

export function itemMesh(item: ShownItem): Group {
  const { def } = item;
  if (def.model !== undefined && ITEM_MODELS.get(def.model)) {
    const model = buildItemModel(def.model, def);
    const gun = def.kind === 'gun' ? def : undefined;
    recordSockets(model, gun?.weapon);
    return decorateGun(model, gun?.attachmentIds);
  }
  if (def.kind === 'attachment' && def.look?.shape && item.id !== undefined) return decorateAlone(item.id);
  return new Group().add(shapeOf(item));
}

function shapeOf({ id = '', def, color: own }: ShownItem): Object3D {
  const look = 'look' in def ? def.look?.color : undefined;
  const color = own ?? (typeof look === 'number' ? look : undefined) ?? def.color;
  if (def.kind === 'ammo') return ammunition(id, color ?? DEFAULT_COLOR, def.size ?? [1, 1]).build();
  if (def.kind === 'plate') return armorPlate(color ?? DEFAULT_COLOR, levelOf(id)).build();
  // Gear pieces have default colours of their own.
  if (def.kind === 'clothing') return clothing(def, color);
  return (id === 'rock' ? stones(STONE) : parcel(color ?? DEFAULT_COLOR)).build();
}

/** The armour level in an id such as "plateL3", or 0. */
const levelOf = (id: string): number => Number(/^plateL([1-4])$/.exec(id)?.[1] ?? 0);
