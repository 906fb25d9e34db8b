import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import { readAssetsWith } from './assetFiles.ts';

/** Reads assets from a build folder. */
export const readAssetsFrom = (folder: string): (() => void) =>
  readAssetsWith((url) => readFile(join(folder, normalize(join('/', url)))));
