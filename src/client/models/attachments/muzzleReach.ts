import type { AttachmentSlot } from '#content/stock/attachmentSlots.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { ownValue } from '#core/plainData.ts';
import { Box3, Mesh } from '#scene/three.ts';
import { type HeldDefinition, muzzlePoint, weaponBlock } from '#simulation/combat/weapons/gunView.ts';
import { decorateAlone } from './decorateGun.ts';
import { GUN_MOUNTS } from './mounts.ts';

const SLOT: AttachmentSlot = 'muzzle';

const lengths = new WeakMap<ItemDefinition, number>();

/** Metres from an attachment's mount to its front end. */
function lengthOf(id: string, def: ItemDefinition): number {
  let length = lengths.get(def);
  if (length === undefined) {
    const model = decorateAlone(id);
    length = Math.max(0, -new Box3().setFromObject(model).min.z);
    model.traverse((node) => {
      if (node instanceof Mesh) node.geometry.dispose();
    });
    lengths.set(def, length);
  }
  return length;
}

/** Metres in gun space by which a silencer, or whatever is on the muzzle, reaches beyond it. */
export function muzzleReach(gun: HeldDefinition): number {
  if (gun.kind !== 'gun') return 0;
  for (const id of gun.attachmentIds ?? []) {
    const def = ITEMS[id];
    if (def?.kind !== 'attachment' || def.fits !== SLOT) continue;
    const z = muzzlePoint(gun)[2];
    const { sockets, modelTransform } = weaponBlock(gun) ?? {};
    const socket = sockets?.[SLOT];
    const mount = socket ?? ownValue(GUN_MOUNTS, gun.model)?.[SLOT];
    const front = (mount?.position[2] ?? z) - lengthOf(id, def);
    // The model's own mounts are scaled and moved with it.
    const isPlaced = mount && !socket && modelTransform;
    return Math.max(0, z - (isPlaced ? modelTransform.offset[2] + modelTransform.scale * front : front));
  }
  return 0;
}
