// The settings of a weapon that need more than an assignment. The strict validator judges all other values.
import { AIM_FOV_RANGE, type WeaponPreset } from '#content/definitions/weapons/weaponDefinition.ts';
import { stockHold } from '#content/projects/weapons/newWeapon.ts';
import { assert, isWithin } from '#core/checks.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { PRESET_GUNS } from './holdReference.ts';
import { inOwnSize } from './placeModel.ts';
import { newSupportHand } from './points.ts';

export function setFireRate(workshop: WeaponWorkshop, shotsPerMinute: number): void {
  const fireInterval = 60 / shotsPerMinute;
  assert(Number.isFinite(fireInterval) && fireInterval > 0, 'Fire rate must be more than 0 shots per minute');
  workshop.change(({ definition }) => Object.assign(definition, { fireInterval }));
}

export function setAimFov(workshop: WeaponWorkshop, aimFov: number): void {
  assert(isWithin(aimFov, ...AIM_FOV_RANGE), 'Aim zoom must be between 8 and 100 degrees (72 means no zoom)');
  workshop.change(({ definition }) => Object.assign(definition, { aimFov }));
}

/**
 * Also resets the held positions: to those of the stock model, or else of the preset's own gun. A weapon that becomes a
 * pistol keeps its support hand.
 */
export function setPreset(workshop: WeaponWorkshop, preset: WeaponPreset): void {
  workshop.change((entry) => {
    const { definition, model } = entry;
    definition.equip = preset === 'pistol' ? 'sidearm' : 'primary';
    const hold = stockHold(model.data ? PRESET_GUNS[preset] : model.builtin);
    inOwnSize(entry, () => Object.assign(definition.weapon, { preset, ...hold }));
    if (preset !== 'pistol') definition.weapon.secondaryGrip ??= newSupportHand();
  });
}
