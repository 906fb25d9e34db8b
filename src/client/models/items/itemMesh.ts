// A model for any item at all: its own, or one that shows what kind of thing it is.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { Group, type Object3D } from '#scene/three.ts';
import { decorateAlone, decorateGun } from '../attachments/decorateGun.ts';
import { recordSockets } from '../attachments/mounts.ts';
import { buildItemModel, ITEM_MODELS } from './itemModels.ts';
import { ammunition } from './lying/ammunition.ts';
import { clothing } from './lying/clothing.ts';
import { armorPlate } from './lying/plates.ts';
import { parcel, stones } from './lying/things.ts';

/** An item, or a catalogue's entry for one. */
export interface ShownItem {
  readonly id?: string;
  readonly def: ItemDefinition;
  /** 0xRRGGBB, in place of its definition's. */
  readonly color?: number | undefined;
}

const PLAIN = 0x8a8478;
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
  if (def.kind === 'ammo') return ammunition(id, color ?? PLAIN, def.size ?? [1, 1]).build();
  if (def.kind === 'plate') return armorPlate(color ?? PLAIN, levelOf(id)).build();
  // What clothes show on a body has colours of its own.
  if (def.kind === 'clothing') return clothing(def, color);
  return (id === 'rock' ? stones(STONE) : parcel(color ?? PLAIN)).build();
}

/** "plateL3" stops what a third level has to. */
const levelOf = (id: string): number => Number(/^plateL([1-4])$/.exec(id)?.[1] ?? 0);
