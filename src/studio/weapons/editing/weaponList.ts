import { newWeapon } from '#content/projects/weapons/newWeapon.ts';
import type { GunId } from '#content/stock/items/guns.ts';
import { ITEMS } from '#content/stock/items.ts';
import { assert } from '#core/checks.ts';
import { FIRST_MUZZLE, type WeaponWorkshop } from '../weaponWorkshop.ts';

export function selectWeapon(workshop: WeaponWorkshop, index: number): Promise<void> {
  workshop.index = index;
  workshop.cancelPick();
  workshop.pointKey = FIRST_MUZZLE;
  workshop.page.redraw();
  return workshop.fit();
}

/** Appends a weapon derived from a stock gun, and selects it. */
export function addWeapon(workshop: WeaponWorkshop, baseId: GunId): Promise<void> {
  const { weapons } = workshop.project;
  let number = weapons.length + 1;
  while (weapons.some(({ id }) => id === `weapon-${number}`)) number++;
  const entry = newWeapon(`weapon-${number}`, ITEMS[baseId]);
  if (baseId === 'rpg') entry.definition.name = 'Custom launcher';
  workshop.store.change(() => weapons.push(entry));
  return selectWeapon(workshop, weapons.length - 1);
}

export function removeWeapon(workshop: WeaponWorkshop): Promise<void> {
  assert(workshop.project.weapons.length > 1, 'Keep at least one weapon in the pack');
  workshop.store.change(({ weapons }) => weapons.splice(workshop.index, 1));
  return selectWeapon(workshop, 0);
}

/** Keeps the selection in the list after undo and redo. */
export function clampSelection(workshop: WeaponWorkshop): void {
  workshop.index = Math.min(workshop.index, workshop.project.weapons.length - 1);
}
