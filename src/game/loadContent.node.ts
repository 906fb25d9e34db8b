import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { announcingLoads } from '#content/packages/packageSource.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { loadMaps } from '#simulation/map/mapCatalogue.ts';
import { loadModes } from './modes/modeCatalogue.ts';

/** Loads the installed maps, modes and addons in Node. `root` is a built application folder. */
export async function loadContent(root: string, onProgress: (text: string) => void): Promise<void> {
  const paths = contentRoots(installedFolder(root));
  readAssetsFrom(root, [installedFolder(root)]);
  await loadInstalledPackages(announcingLoads(packagesOnDisk(root, { paths }), onProgress), () => {});
  await loadMaps();
  await loadModes();
}
