// Places a weapon's model in gun space, with what hangs on it.
import { sightForAds } from '#content/definitions/weapons/weaponDefinition.ts';
import { setWeaponModelTransform } from '#content/projects/weapons/modelTransform.ts';
import {
  type Grip,
  type ModelPlacement,
  modelPlacement,
  type WeaponEntry,
} from '#content/projects/weapons/weaponProject.ts';
import { sameData } from '#core/plainData.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { aheadness } from './barrelExits.ts';
import { aimedPosition, posedProfile } from './sight.ts';

/** The least `aheadness` of an exit that fires straight ahead. */
const STRAIGHT = 0.9999;

export function placeModel(workshop: WeaponWorkshop, changes: Partial<ModelPlacement>): void {
  workshop.change((entry) => place(entry, changes));
}

/** Barrel exits that fire ahead and level mounts stay so when an imported model is turned the right way. */
export function place(entry: WeaponEntry, changes: Partial<ModelPlacement>): void {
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

export const levelMounts = ({ definition }: WeaponEntry): Grip[] =>
  Object.values(definition.weapon.sockets).filter(({ rotation }) => sameData(rotation, [0, 0, 0]));

/** Applies an edit for a stock model's own size and position, and then places the model as it was. */
export function inOwnSize(entry: WeaponEntry, edit: () => void): void {
  const placement = modelPlacement(entry.model);
  if (!entry.model.data) place(entry, modelPlacement({}));
  edit();
  place(entry, placement);
}

/** Applies an edit of the model's placement. Without a sight point, the aim stays along the stock model's own sights. */
export function keepAim({ model, definition: { weapon } }: WeaponEntry, edit: () => void): void {
  const hasOwnAim = Boolean(model.data || weapon.sight);
  if (!hasOwnAim) weapon.sight = sightForAds(posedProfile(weapon));
  edit();
  if (hasOwnAim) return;
  const [x, y, z] = aimedPosition(weapon);
  weapon.ads = [toMicrometres(x), toMicrometres(y), toMicrometres(z)];
  delete weapon.sight;
}

/** Without rounding errors, a model that is placed back is held as before. */
const toMicrometres = (metres: number): number => Number(metres.toFixed(6)) + 0;
