// The selected weapon's model: choosing a stock one, importing one, and its size.
import { inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { embedModel, isInOtherUnits, isOtherVersion } from '#content/projects/embeddedModel.ts';
import { stockHold } from '#content/projects/weapons/newWeapon.ts';
import { readWeaponProjectDraft } from '#content/projects/weapons/readWeaponProject.ts';
import {
  modelPlacement,
  type WeaponModelRef,
  type WeaponProfile,
} from '#content/projects/weapons/weaponProject.ts';
import { GUN_VIEWS } from '#content/stock/gunViews.ts';
import { ITEMS } from '#content/stock/items.ts';
import { assert } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { MAX_MODEL_BYTES } from '#scene/modelFiles/outsideModel.ts';
import { Box3, type Object3D } from '#scene/three.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { carryExits } from './barrelExits.ts';
import { place, placeModel } from './placeModel.ts';

/** Metres. */
const NORMAL_LENGTH = { pistol: 0.22, other: 0.9 };
const MIN_LENGTH = 0.00001;

/** Scales the model so that its longest side is that of a normal weapon. */
export async function normalizeLength(workshop: WeaponWorkshop): Promise<void> {
  await workshop.showModel();
  const longest = Math.max(MIN_LENGTH, ...new Box3().setFromObject(workshop.model.root).getSize(new V()));
  const length = workshop.profile.preset === 'pistol' ? NORMAL_LENGTH.pistol : NORMAL_LENGTH.other;
  placeModel(workshop, { scale: (modelPlacement(workshop.current.model).scale * length) / longest });
  await workshop.fit();
}

function hasScope({ data, builtin = '' }: WeaponModelRef): boolean {
  const gun = data ? undefined : ITEMS[builtin];
  return gun?.kind === 'gun' && gun.scope === true;
}

/** Whether the author has left the held positions as they were for some stock model. */
const hasStockHold = ({ scale = 1, hip, ads }: WeaponProfile): boolean =>
  Object.keys(GUN_VIEWS).some((id) => sameData(stockHold(id), { scale, hip, ads }));

/** The orientation marks belong to the old mesh, so they go with it. */
async function replaceModel(workshop: WeaponWorkshop, model: WeaponModelRef): Promise<void> {
  workshop.change((entry) => {
    const { definition, model: old } = entry;
    const { weapon } = definition;
    // Where a stock model is held and fires is known for its own size.
    if (!old.data) place(entry, modelPlacement({}));
    // One can't see through the lens of a stock scope.
    if (hasScope(old) || hasScope(model)) definition.scope = hasScope(model);
    // A hold that was adjusted to an imported model would aim past a stock one's sights.
    if (old.data || hasStockHold(weapon)) Object.assign(weapon, stockHold(model.builtin));
    carryExits(definition, old, model);
    // A stock model has sights and mounts of its own.
    if (old.data && !model.data) {
      delete weapon.sight;
      weapon.sockets = {};
    }
    entry.model = model.data ? model : { ...model, ...modelPlacement({}) };
    place(entry, modelPlacement(model));
    delete entry.orientation;
  });
  workshop.pick = undefined;
  await workshop.fit();
}

export async function chooseBuiltinModel(workshop: WeaponWorkshop, builtin: string): Promise<void> {
  const { data, fileName: _fileName, ...placement } = workshop.current.model;
  // An imported file's size and turn would misplace a stock model.
  await replaceModel(workshop, { ...(data ? modelPlacement({}) : placement), builtin });
  workshop.page.note('Installed model selected. Check its grips and barrel exit.');
}

/** In the units of the model's file. */
const lengthOf = (model: Object3D): number =>
  Math.max(MIN_LENGTH, ...new Box3().setFromObject(model.clone()).getSize(new V()).toArray());

/** The project changes only once the file has loaded, and is known to fit into a saved project. */
export async function importModel(workshop: WeaponWorkshop, file: File): Promise<void> {
  assert(file.size <= MAX_MODEL_BYTES, 'Choose a GLB up to 40 MiB');
  workshop.page.note(`Importing ${file.name}...`);
  const bytes = await file.arrayBuffer();
  const { meshes } = inspectSelfContainedGlb(bytes);
  assert(Array.isArray(meshes) && meshes.length > 0, 'Weapon GLB needs a visible mesh');
  const embedded = embedModel(file.name, new Uint8Array(bytes));
  const { project, index, current } = workshop;
  const { data, fileName: name } = current.model;
  const isUpdate = isOtherVersion({ name, data }, embedded);
  const model = {
    data: embedded.data,
    fileName: file.name,
    ...modelPlacement(isUpdate ? current.model : {}),
  };
  readWeaponProjectDraft({ ...project, weapons: project.weapons.with(index, { ...current, model }) });
  const { object } = await workshop.model.load(model);
  assert(!new Box3().setFromObject(object).isEmpty(), 'Weapon GLB needs a visible mesh');
  // Without a scale of its own, a gun that was too large gets its right size from the new version.
  if (isUpdate && model.scale !== 1) {
    const old = await workshop.model.load(current.model).catch(() => undefined);
    const factor = lengthOf(old?.object ?? object) / lengthOf(object);
    if (isInOtherUnits(factor)) model.scale *= factor;
  }
  await replaceModel(workshop, model);
  workshop.page.note(`Imported ${file.name}. Set scale/orientation, then place the grips and muzzles.`);
}
