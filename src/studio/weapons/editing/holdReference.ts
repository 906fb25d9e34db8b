import { buildItemModel } from '#client/models/items/itemModels.ts';
import { gunMuzzle } from '#content/definitions/weapons/weaponBlock.ts';
import type { WeaponPreset } from '#content/definitions/weapons/weaponDefinition.ts';
import type { HoldReference } from '#content/projects/weapons/handFit.ts';
import { newWeapon } from '#content/projects/weapons/newWeapon.ts';
import { type AuthoredGun, BUILTIN_MODELS } from '#content/projects/weapons/weaponProject.ts';
import { ITEMS } from '#content/stock/items.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Box3, Mesh, type Object3D } from '#scene/three.ts';
import { disposeGeometries } from '../preview/previewModel.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';

/** The depth of the rear face, as a fraction of the model's length. */
const REAR_FACE_DEPTH = 0.005;

export const PRESET_GUNS: Readonly<Record<WeaponPreset, string>> = {
  pistol: 'glock',
  rifle: 'rifle',
  launcher: 'rpg',
};

/** The stock gun that the weapon was derived from, while it still has that gun's preset; else the preset's own. */
function referenceId({ view = '', weapon: { preset } }: AuthoredGun): string {
  const base = BUILTIN_MODELS.has(view) ? ITEMS[view] : undefined;
  if (base?.kind === 'gun' && newWeapon(view, base).definition.weapon.preset === preset) return view;
  return PRESET_GUNS[preset];
}

/** The centre of a model's real back face, stock included. */
function rearOf(model: Object3D): Vector3Tuple {
  const { min, max } = new Box3().setFromObject(model, true);
  const tolerance = Math.max(0.00001, REAR_FACE_DEPTH * (max.z - min.z));
  const face = new Box3();
  const vertex = new V();
  model.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    for (let index = 0; index < node.geometry.getAttribute('position').count; index++) {
      node.getVertexPosition(index, vertex).applyMatrix4(node.matrixWorld);
      if (vertex.z >= max.z - tolerance) face.expandByPoint(vertex);
    }
  });
  return face.getCenter(vertex).setZ(max.z).toArray();
}

function measure(id: string): HoldReference {
  const { definition, model } = newWeapon(id, ITEMS[id]);
  const object = buildItemModel(String(model.builtin));
  const [x, y, z] = rearOf(object);
  disposeGeometries(object);
  const { preset, primaryGrip, secondaryGrip } = definition.weapon;
  const front = gunMuzzle(definition);
  // A handgun's rearmost face is the heel of its grip, far below the barrel that its author marks.
  const rear: Vector3Tuple = [x, preset === 'pistol' ? front[1] : y, z];
  return { front, rear, primaryGrip, secondaryGrip };
}

/** The built-in gun whose span and hands the selected weapon's model is fitted to. */
export function holdReference({ current, holdReferences }: WeaponWorkshop): HoldReference {
  const id = referenceId(current.definition);
  const reference = holdReferences.get(id) ?? measure(id);
  holdReferences.set(id, reference);
  return reference;
}
