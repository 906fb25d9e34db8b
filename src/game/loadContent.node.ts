import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { announcingLoads } from '#content/packages/packageSource.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { localModelReader } from '#scene/modelFiles/localModels.node.ts';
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
  fetchFilesFrom(root);
  await loadInstalledPackages(announcingLoads(packagesOnDisk(root, { paths }), onProgress), onIssue);
  await loadMaps();
  await loadModes();
}

/** Lets packages fetch their own files, as in a window. Node's own `fetch` reads no files. */
function fetchFilesFrom(root: string): void {
  const { fetch } = globalThis;
  const readLocal = localModelReader(root, [installedFolder(root)]);
  const problems = { unavailable: 'Not found', tooLarge: 'Too large', noStream: 'Not found' };
  globalThis.fetch = async (input, init) => {
    const file = readLocal(input instanceof Request ? input.url : String(input), problems);
    if (!file) return fetch(input, init);
    return file.then(
      (bytes) => new Response(bytes),
      ({ message }) => new Response(message, { status: 404 }),
    );
  };
}
