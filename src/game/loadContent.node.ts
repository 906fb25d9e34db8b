import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { announcingLoads } from '#content/packages/packageSource.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { loadMaps } from '#simulation/map/mapCatalogue.ts';
import { loadModes } from './modes/modeCatalogue.ts';
import type { PackageManager } from './packages/packageManager.ts';
import type { World } from './world/world.ts';

/** Loads the installed maps, modes and addons in Node. `root` is a built application folder. */
export async function loadContent(root: string, onProgress: (text: string) => void): Promise<void> {
  const paths = contentRoots(installedFolder(root));
  readAssetsFrom(root, [installedFolder(root)]);
  await loadInstalledPackages(announcingLoads(packagesOnDisk(root, { paths }), onProgress), () => {});
  await loadMaps();
  await loadModes();
}

/** What went wrong while the packages were loaded and installed into the world. */
export const packageIssues = ({ packages }: World): string[] => [
  ...new Set([...PACKAGE_ISSUES, ...(packages as PackageManager).issues]),
];
