import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { announcingLoads } from '#content/packages/packageSource.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { loadMaps } from '#simulation/map/mapCatalogue.ts';
import { loadModes } from './modes/modeCatalogue.ts';

interface LoadOptions {
  readonly onProgress: (text: string) => void;
  /** Receives each problem of a package as it is found, also later ones. */
  readonly onIssue: (issue: string) => void;
}

/** Loads the installed maps, modes and addons in Node. `root` is a built application folder. */
export async function loadContent(root: string, { onProgress, onIssue }: LoadOptions): Promise<void> {
  const paths = contentRoots(installedFolder(root));
  readAssetsFrom(root, [installedFolder(root)]);
  await loadInstalledPackages(announcingLoads(packagesOnDisk(root, { paths }), onProgress), onIssue);
  await loadMaps();
  await loadModes();
}
