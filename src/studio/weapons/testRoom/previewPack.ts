// The temporary package that carries a project into the test room.
import { type WeaponPackData, weaponPackage } from '#content/projects/weapons/exportWeapons.ts';
import { validateWeaponProject } from '#content/projects/weapons/readWeaponProject.ts';
import type { WeaponProject } from '#content/projects/weapons/weaponProject.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { decodeBase64 } from '#core/base64.ts';
import type { Disposal } from '#core/disposal.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { World } from '#game/world/world.ts';
import { loadWeaponModel, releasePreviewWeaponModel } from '#scene/weaponModels.ts';
import { modelUrl } from '#studio/shared/testRoom/testSession.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { installPreviewWeapons } from './testWeapon.ts';

/** A validated copy of the project under an id of its own. Unfinished package details don't keep it from being tested. */
export function previewProject({ project, readOptions }: WeaponWorkshop): WeaponProject {
  const { descriptionFile: _file, descriptionContent: _content, ...rest } = project;
  const details = {
    id: `studio-preview-${Date.now()}`,
    label: 'Weapon preview',
    version: '1.0.0',
    description: '',
  };
  return validateWeaponProject({ ...rest, ...details, packageConfigured: true }, readOptions);
}

/** The game's tables outlive a world, so the pack's rows are removed by hand. */
function removeRows({ provides }: WeaponPackData): void {
  for (const id of provides.items) {
    PACKAGE_ROWS.items.remove(id);
    spawnRegistry.entries.delete(`item:${id}`);
  }
  for (const id of provides.weaponModels) {
    releasePreviewWeaponModel(id);
    PACKAGE_ROWS.weaponModels.remove(id);
  }
}

/** Installs the project in a world and loads its models. Disposing `owned` takes all of it back. */
export async function installPreviewPack(
  world: World,
  project: WeaponProject,
  { readOptions }: WeaponWorkshop,
  owned: Disposal,
): Promise<WeaponPackData> {
  const pack = weaponPackage(project, {
    ...readOptions,
    modelURL: ({ model }) => modelUrl(decodeBase64(model.data ?? ''), owned),
  });
  owned.add(() => removeRows(pack));
  installPreviewWeapons(world, pack);
  await Promise.all(pack.provides.weaponModels.map(loadWeaponModel));
  return pack;
}
