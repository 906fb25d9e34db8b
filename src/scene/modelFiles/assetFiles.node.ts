import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import { readAssetsWith } from './assetFiles.ts';

/** Reads the program's files from the folder that a build made. */
export const readAssetsFrom = (folder: string): (() => void) =>
  readAssetsWith((address) => readFile(join(folder, normalize(join('/', address)))));
