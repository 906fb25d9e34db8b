import { type CatalogRecord, packageKey } from '#content/packages/catalogRecord.ts';
import { INSTALLED_ADDONS } from '#content/packages/installedAddons.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { requiredKey } from '#content/packages/manifestRules.ts';
import { availableModes } from './modes/availableModes.ts';
import { MODES } from './modes/modeCatalogue.ts';
import { PackageManager } from './packages/packageManager.ts';
import type { World } from './world/world.ts';

/**
 * Installs the addons and then the modes into a new world. A broken one is recorded and disables only itself and its
 * dependents.
 */
export function installPackages(world: World): PackageManager {
  const packages = new PackageManager(world, MODES);
  world.packages = packages;
  const modes: World['modes'] = Object.create(null);
  const stages = installStages();
  for (let stage = 0; stage <= Math.max(0, ...stages.values()); stage++) {
    const isDue = (record?: CatalogRecord): boolean =>
      ((record && stages.get(packageKey(record))) ?? 0) === stage;
    packages.installAll(INSTALLED_ADDONS.filter(({ packageManifest }) => isDue(packageManifest)));
    const due = Object.fromEntries(Object.entries(MODES).filter(([, mode]) => isDue(mode?.packageManifest)));
    packages.installModes(due);
    Object.assign(modes, availableModes(due, packages));
  }
  world.modes = modes;
  return packages;
}

/**
 * Packages that require a mode wait for the stage after it: once installed, an addon can't be removed again if the mode
 * fails.
 */
function installStages(): ReadonlyMap<string, number> {
  const stages = new Map<string, number>();
  // Requirements come first in this list.
  for (const record of INSTALLED_PACKAGES) {
    const after = record.requires.map((requirement) => {
      const key = requiredKey(requirement);
      return (stages.get(key) ?? 0) + (record.type !== 'mode' && key.startsWith('mode:') ? 1 : 0);
    });
    stages.set(packageKey(record), Math.max(0, ...after));
  }
  return stages;
}
