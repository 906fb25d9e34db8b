import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import { baseFolder } from '#content/packages/contentRoots.node.ts';
import { readAssetsWith } from './assetFiles.ts';
import { localModelReader } from './localModels.node.ts';
import { readLocalModelsWith } from './outsideModel.ts';

/** Reads assets from the application folder, and package models from there or from the content folders. */
export function readAssetsFrom(folder: string, contentFolders: readonly string[] = []): () => void {
  const readLocal = localModelReader(folder, contentFolders);
  const restoreAssets = readAssetsWith(async (url) => {
    // Scripts may pass a `URL` that is relative to their own, as in a window.
    const address = String(url);
    if (!address.startsWith('file:'))
      return readFile(join(baseFolder(address, folder, contentFolders[0]), normalize(join('/', address))));
    const [unavailable, tooLarge] = [`There is no file "${address}"`, `${address} is too large`];
    return new Uint8Array((await readLocal(address, { unavailable, tooLarge, noStream: unavailable })) ?? []);
  });
  const restoreModels = readLocalModelsWith(readLocal);
  return () => {
    restoreModels();
    restoreAssets();
  };
}
