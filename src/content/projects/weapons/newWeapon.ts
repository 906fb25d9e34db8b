import { gunMuzzle } from '#content/definitions/weapons/weaponBlock.ts';
import { weaponDefinition } from '#content/definitions/weapons/weaponDefinition.ts';
import { GUN_VIEWS } from '#content/stock/gunViews.ts';
import type { GunDefinition, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { assert } from '#core/checks.ts';
import { ownValue } from '#core/plainData.ts';
import {
  type AuthoredGun,
  modelPlacement,
  WEAPON_FORMAT,
  WEAPON_PROJECT_FORMAT,
  type WeaponEntry,
  type WeaponProfile,
  type WeaponProject,
} from './weaponProject.ts';

/** A pack with a pistol and a rifle, derived from the item table. */
export const newWeaponProject = (
  baseDefinitions: Readonly<Record<string, ItemDefinition | undefined>>,
): WeaponProject => ({
  format: WEAPON_FORMAT,
  formatVersion: WEAPON_PROJECT_FORMAT,
  id: 'my-weapons',
  label: 'My Weapons',
  version: '1.0.0',
  summary: '',
  description: '',
  author: '',
  weapons: [newWeapon('pistol', baseDefinitions.glock), newWeapon('ak', baseDefinitions.rifle)],
});

/** An editable copy of a gun, with its built-in model and a fresh weapon profile. */
export function newWeapon(id: string, base: ItemDefinition | undefined): WeaponEntry {
  assert(base?.kind === 'gun', 'Weapon definition needs kind gun');
  const isPistol = base.equip === 'sidearm';
  const { legacy: _legacy, ...inherited } = base;
  const model = base.model ?? (isPistol ? 'glock' : 'fal');
  const definition = weaponDefinition({
    ...inherited,
    recoil: base.recoil ?? 0,
    name: `Custom ${base.name || (isPistol ? 'pistol' : 'rifle')}`,
    model,
    view: base.view ?? model,
    weapon: { ...newProfile(base, isPistol), ...stockHold(model) },
  }) as AuthoredGun;
  return { id, definition, model: { builtin: model, ...modelPlacement({}) } };
}

/** The first-person hold in which one aims along the sights of a stock model. */
export function stockHold(model = ''): Pick<WeaponProfile, 'scale' | 'hip' | 'ads'> | undefined {
  const view = ownValue(GUN_VIEWS, model);
  return view && { scale: view.scale, hip: view.hip, ads: view.ads };
}

const newProfile = (base: GunDefinition, isPistol: boolean): object => ({
  apiVersion: 1,
  preset: isPistol ? 'pistol' : base.projectile ? 'launcher' : 'rifle',
  primaryGrip: { position: [0, 0, 0], rotation: [0, 0, 0] },
  ...(!isPistol && { secondaryGrip: { position: [-0.03, -0.02, -0.27], rotation: [0, 0, 0] } }),
  emitters: [{ id: 'muzzle', position: gunMuzzle(base), direction: [0, 0, -1] }],
  sockets: {},
  pattern: 'simultaneous',
  ammoPerEmitter: 1,
});
