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
  const requirements = new Map<string, string[]>(
    INSTALLED_PACKAGES.map((record) => [packageKey(record), record.requires.map(requiredKey)]),
  );
  // An addon's script may list more than its manifest.
  for (const { packageManifest, requires } of INSTALLED_ADDONS) {
    if (!Array.isArray(requires)) continue;
    requirements.get(packageKey(packageManifest))?.push(...requires.map((id) => requiredKey(`addon:${id}`)));
  }
  const stages = new Map<string, number>();
  const stageOf = (key: string): number => {
    const known = stages.get(key);
    if (known !== undefined) return known;
    // Ends a loop, which the package manager reports.
    stages.set(key, 0);
    const after = (requirements.get(key) ?? []).map(
      (required) => stageOf(required) + (required.startsWith('mode:') && !key.startsWith('mode:') ? 1 : 0),
    );
    const stage = Math.max(0, ...after);
    stages.set(key, stage);
    return stage;
  };
  for (const key of requirements.keys()) stageOf(key);
  return stages;
}
