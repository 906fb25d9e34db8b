// Barrel exits stay where their author put them, and otherwise at the muzzle of the model.
import { quaternionOf, vectorOf } from '#content/projects/weapons/gunSpace.ts';
import {
  modelPlacement,
  type WeaponEntry,
  type WeaponModelRef,
  type WeaponProfile,
} from '#content/projects/weapons/weaponProject.ts';
import { modelMuzzle, WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import { V } from '#core/vector.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';

type Emitter = WeaponProfile['emitters'][number];

/** Metres. */
const EXIT_TOLERANCE = 0.0001;

const isAt = ({ position }: Emitter, point: V): boolean =>
  point.distanceTo(new V(...position)) <= EXIT_TOLERANCE;

/** Takes the barrel exits along when the model is replaced, as far as their author has not placed them. */
export function carryExits(
  { weapon, view }: WeaponEntry['definition'],
  old: WeaponModelRef,
  model: WeaponModelRef,
): void {
  const { emitters } = weapon;
  if (!model.data) {
    const [exit, ...others] = emitters;
    if (exit && others.length === 0) toStockMuzzle(exit, old, model);
  } else if (old.data) {
    // So that aligning the new model takes them to its front.
    for (const exit of emitters.filter((exit) => isUnplaced(exit, old)))
      exit.position = muzzleOf(String(view), model).toArray();
  }
}

function toStockMuzzle(exit: Emitter, old: WeaponModelRef, { builtin }: WeaponModelRef): void {
  if (old.data) exit.direction = [0, 0, -1];
  else if (!isAt(exit, new V(...modelMuzzle(old.builtin)))) return;
  exit.position = [...modelMuzzle(builtin)];
}

/** 1 for a barrel exit that fires straight ahead, −1 for one that fires back. */
export const aheadness = ({ direction }: Emitter): number => -new V(...tupleOf(direction)).normalize().z;

/** Where the barrel of a stock gun ends in gun space, if it is placed like this model. */
function muzzleOf(id: string, model: WeaponModelRef): V {
  const { scale, rotation, offset } = modelPlacement(model);
  const muzzle = new V(...modelMuzzle(id)).multiplyScalar(scale);
  return muzzle
    .applyQuaternion(quaternionOf(rotation, 'Model rotation'))
    .add(vectorOf(offset, 'Model offset'));
}

/** An imported model's barrel exit that is still where a stock gun has its muzzle. */
export const isUnplaced = (exit: Emitter, model: WeaponModelRef): boolean =>
  Boolean(model.data) && Object.keys(WEAPON_MUZZLES).some((id) => isAt(exit, muzzleOf(id, model)));
