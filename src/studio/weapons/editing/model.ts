// The selected weapon's model: choosing it, importing it, and placing it in gun space.
import { inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { sightForAds } from '#content/definitions/weapons/weaponDefinition.ts';
import { embedModel, isInOtherUnits, isOtherVersion } from '#content/projects/embeddedModel.ts';
import { quaternionOf, vectorOf } from '#content/projects/weapons/gunSpace.ts';
import { fitWeaponToHands, type HoldReference } from '#content/projects/weapons/handFit.ts';
import { setWeaponModelTransform } from '#content/projects/weapons/modelTransform.ts';
import { stockHold } from '#content/projects/weapons/newWeapon.ts';
import { readWeaponProjectDraft } from '#content/projects/weapons/readWeaponProject.ts';
import {
  type Grip,
  type ModelPlacement,
  modelPlacement,
  type WeaponEntry,
  type WeaponModelRef,
  type WeaponProfile,
} from '#content/projects/weapons/weaponProject.ts';
import { GUN_VIEWS } from '#content/stock/gunViews.ts';
import { ITEMS } from '#content/stock/items.ts';
import { modelMuzzle, WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import { assert } from '#core/checks.ts';
import { cloneData, sameData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { MAX_MODEL_BYTES } from '#scene/modelFiles/outsideModel.ts';
import { Box3, type Object3D } from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { setPreviewView } from './heldViews.ts';
import { holdReference } from './holdReference.ts';
import { selectPoint } from './points.ts';
import { aimedPosition, posedProfile } from './sight.ts';

type Emitter = WeaponProfile['emitters'][number];

/** Metres. */
const NORMAL_LENGTH = { pistol: 0.22, other: 0.9 };
const MIN_LENGTH = 0.00001;
const EXIT_TOLERANCE = 0.0001;

export function placeModel(workshop: WeaponWorkshop, changes: Partial<ModelPlacement>): void {
  workshop.change((entry) => place(entry, changes));
}

/** Barrel exits that fire ahead and level mounts stay so when an imported model is turned the right way. */
function place(entry: WeaponEntry, changes: Partial<ModelPlacement>): void {
  const { model, definition } = entry;
  const old = modelPlacement(model);
  if (sameData({ ...old, ...changes }, old)) return;
  const ahead = definition.weapon.emitters.filter((exit) => aheadness(exit) > STRAIGHT);
  const level = levelMounts(entry);
  keepAim(entry, () => setWeaponModelTransform(entry, changes));
  if (!model.data) return;
  for (const exit of ahead) exit.direction = [0, 0, -1];
  for (const mount of level) mount.rotation = [0, 0, 0];
}

const levelMounts = ({ definition }: WeaponEntry): Grip[] =>
  Object.values(definition.weapon.sockets).filter(({ rotation }) => sameData(rotation, [0, 0, 0]));

/** Applies an edit for a stock model's own size and position, and then places the model as it was. */
export function inOwnSize(entry: WeaponEntry, edit: () => void): void {
  const placement = modelPlacement(entry.model);
  if (!entry.model.data) place(entry, modelPlacement({}));
  edit();
  place(entry, placement);
}

/** Changes the model's placement. A weapon without a sight point is still aimed along its stock model's sights. */
function keepAim({ model, definition: { weapon } }: WeaponEntry, place: () => void): void {
  const hasOwnAim = Boolean(model.data || weapon.sight);
  if (!hasOwnAim) weapon.sight = sightForAds(posedProfile(weapon));
  place();
  if (hasOwnAim) return;
  const [x, y, z] = aimedPosition(weapon);
  weapon.ads = [toMicrometres(x), toMicrometres(y), toMicrometres(z)];
  delete weapon.sight;
}

/** Without rounding errors, a model that is placed back is held as before. */
const toMicrometres = (metres: number): number => Number(metres.toFixed(6)) + 0;

/** Scales the model so that its longest side is that of a normal weapon. */
export async function normalizeLength(workshop: WeaponWorkshop): Promise<void> {
  await workshop.showModel();
  const longest = Math.max(MIN_LENGTH, ...new Box3().setFromObject(workshop.model.root).getSize(new V()));
  const length = workshop.profile.preset === 'pistol' ? NORMAL_LENGTH.pistol : NORMAL_LENGTH.other;
  placeModel(workshop, { scale: (modelPlacement(workshop.current.model).scale * length) / longest });
  await workshop.fit();
}

/** Whether the author has left the held positions as they were for some stock model. */
const hasStockHold = ({ scale = 1, hip, ads }: WeaponProfile): boolean =>
  Object.keys(GUN_VIEWS).some((id) => sameData(stockHold(id), { scale, hip, ads }));

function hasScope({ data, builtin = '' }: WeaponModelRef): boolean {
  const gun = data ? undefined : ITEMS[builtin];
  return gun?.kind === 'gun' && gun.scope === true;
}

const isAt = ({ position }: Emitter, point: V): boolean =>
  point.distanceTo(new V(...position)) <= EXIT_TOLERANCE;

/** Puts a weapon's only barrel exit at the muzzle of the stock model chosen for it, unless its author has moved it. */
function moveExit({ emitters }: WeaponProfile, old: WeaponModelRef, { builtin }: WeaponModelRef): void {
  const [exit, ...others] = emitters;
  if (!exit || others.length > 0) return;
  if (old.data) exit.direction = [0, 0, -1];
  else if (!isAt(exit, new V(...modelMuzzle(old.builtin)))) return;
  exit.position = [...modelMuzzle(builtin)];
}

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
    if (!model.data) moveExit(weapon, old, model);
    else if (old.data) {
      // So that aligning the new model takes them to its front.
      for (const exit of weapon.emitters.filter((exit) => isUnplaced(exit, old)))
        exit.position = muzzleOf(String(definition.view), model).toArray();
    }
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

/** The next click on the model sets the mark. */
export function pickMark(workshop: WeaponWorkshop, mark: 'front' | 'rear'): void {
  setPreviewView(workshop, 'orbit');
  workshop.pick = mark;
  workshop.page.note(`Click the ${mark === 'front' ? 'front' : 'back'} of the weapon.`);
}

export function clearMarks(workshop: WeaponWorkshop): void {
  workshop.change((entry) => delete entry.orientation);
  workshop.pick = undefined;
  workshop.page.forgetStatus();
}

/** 1 for a barrel exit that fires straight ahead, −1 for one that fires back. */
const aheadness = ({ direction }: Emitter): number => -new V(...tupleOf(direction)).normalize().z;
const MIN_AHEAD = 0.7;
const STRAIGHT = 0.9999;

/** Where the barrel of a stock gun ends in gun space, if it is placed like this model. */
function muzzleOf(id: string, model: WeaponModelRef): V {
  const { scale, rotation, offset } = modelPlacement(model);
  const muzzle = new V(...modelMuzzle(id)).multiplyScalar(scale);
  return muzzle
    .applyQuaternion(quaternionOf(rotation, 'Model rotation'))
    .add(vectorOf(offset, 'Model offset'));
}

/** An imported model's barrel exit that is still where a stock gun has its muzzle. */
const isUnplaced = (exit: Emitter, model: WeaponModelRef): boolean =>
  Boolean(model.data) && Object.keys(WEAPON_MUZZLES).some((id) => isAt(exit, muzzleOf(id, model)));

/** Clicked marks are never exactly on an axis of the model. */
const MAX_BARREL_COSINE = 0.75;

/** The side of the model that is up in the preview, so that it keeps its roll; an own axis if its barrel stands upright. */
function topOf({ model, orientation }: WeaponEntry): V | undefined {
  const barrel = new V(...tupleOf(orientation?.front)).sub(new V(...tupleOf(orientation?.rear))).normalize();
  const turn = quaternionOf(modelPlacement(model).rotation, 'Model rotation');
  const own = [new V(0, 1, 0), new V(0, 0, 1)].map((axis) => axis.applyQuaternion(turn));
  return [new V(0, 1, 0), ...own].find((axis) => Math.abs(axis.dot(barrel)) < MAX_BARREL_COSINE);
}

/**
 * Barrel exits turn with the model. Marks are clicked by hand, so one that fired straighter before keeps its direction. One
 * that was not placed on this model, or would fire sideways now, goes to the front mark. Level mounts stay level.
 */
function fitWithExits(entry: WeaponEntry, reference: HoldReference): void {
  const before = cloneData(entry.definition.weapon.emitters);
  const unplaced = before.map((exit) => isUnplaced(exit, entry.model));
  const level = levelMounts(entry);
  fitWeaponToHands(entry, reference, topOf(entry));
  for (const mount of level) mount.rotation = [0, 0, 0];
  for (const [index, exit] of entry.definition.weapon.emitters.entries()) {
    const previous = before[index];
    if (!previous) continue;
    const isSideways = aheadness(exit) < MIN_AHEAD && aheadness(previous) > MIN_AHEAD;
    if (unplaced[index] || isSideways) exit.position = [...tupleOf(entry.orientation?.front)];
    if (aheadness(previous) > aheadness(exit)) exit.direction = previous.direction;
  }
}

export async function alignModel(workshop: WeaponWorkshop): Promise<void> {
  workshop.change((entry) => keepAim(entry, () => fitWithExits(entry, holdReference(workshop))));
  selectPoint(workshop, 'primary');
  await workshop.fit();
  setPreviewView(workshop, 'hip');
  workshop.page.note(
    'Model aligned to the preset’s existing hands using its front and back. Undo restores the previous model placement.',
  );
}
