// The settings of a weapon that need more than an assignment. The strict validator judges all other values.
import {
  AIM_FOV_RANGE,
  DEFAULT_HAND_POSITIONS,
  type WeaponPreset,
} from '#content/definitions/weapons/weaponDefinition.ts';
import { assert, isWithin } from '#core/checks.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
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

/** Also resets the held positions. A weapon that becomes a pistol keeps its support hand. */
export function setPreset(workshop: WeaponWorkshop, preset: WeaponPreset): void {
  workshop.change(({ definition }) => {
    const { hip, ads } = DEFAULT_HAND_POSITIONS[preset];
    definition.equip = preset === 'pistol' ? 'sidearm' : 'primary';
    Object.assign(definition.weapon, { preset, hip: [...hip], ads: [...ads] });
    if (preset !== 'pistol') definition.weapon.secondaryGrip ??= newSupportHand();
  });
}
