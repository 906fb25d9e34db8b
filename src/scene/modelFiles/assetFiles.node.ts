import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import { baseFolder } from '#content/packages/contentRoots.node.ts';
import { readAssetsWith } from './assetFiles.ts';
import { localModelReader } from './localModels.node.ts';
import { readLocalModelsWith } from './outsideModel.ts';

/** Reads assets from the application folder, and package models from there or from the content folders. */
export function readAssetsFrom(folder: string, contentFolders: readonly string[] = []): () => void {
  const restoreAssets = readAssetsWith((url) =>
    readFile(join(baseFolder(url, folder, contentFolders[0]), normalize(join('/', url)))),
  );
  const restoreModels = readLocalModelsWith(localModelReader(folder, contentFolders));
  return () => {
    restoreModels();
    restoreAssets();
  };
}
