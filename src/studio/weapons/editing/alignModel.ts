// Aligns a model by its front and rear marks.
import { quaternionOf } from '#content/projects/weapons/gunSpace.ts';
import { fitWeaponToHands, type HoldReference } from '#content/projects/weapons/handFit.ts';
import { modelPlacement, type WeaponEntry } from '#content/projects/weapons/weaponProject.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { aheadness, isUnplaced } from './barrelExits.ts';
import { setPreviewView } from './heldViews.ts';
import { holdReference } from './holdReference.ts';
import { keepAim, levelMounts } from './placeModel.ts';
import { selectPoint } from './points.ts';

/** An exit with less `aheadness` fires sideways. */
const MIN_AHEAD = 0.7;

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

export async function alignModel(workshop: WeaponWorkshop): Promise<void> {
  workshop.change((entry) => keepAim(entry, () => fitWithExits(entry, holdReference(workshop))));
  selectPoint(workshop, 'primary');
  await workshop.fit();
  setPreviewView(workshop, 'hip');
  workshop.page.note(
    'Model aligned to the preset’s existing hands using its front and back. Undo restores the previous model placement.',
  );
}
