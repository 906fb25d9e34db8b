/*
 * Writes a GLB per catalogue entry and then one list that maps asset ids to placement records. The
 * palette is read once and handed to stockAsset with each kit file. The list follows the models,
 * so an error in a conversion leaves the former list standing.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { STOCK_LIST } from '#content/packages/assetTable.ts';
import { MODELS } from '#content/stock/models.ts';
import { modelSettings } from '#scene/staticModels/modelSettings.ts';
import { writeAtomically } from '../generateAssets.ts';
import { STOCK_MODELS } from './catalogue.ts';
import { stockAsset } from './stockAsset.ts';

/** Derives the stock assets and their list from the generated kits in an application folder. */
export function writeStockAssets(application: string): void {
  const read = (path: string) => readFileSync(join(application, path));
  const update = (path: string, bytes: Uint8Array) => {
    const file = join(application, path);
    // Reading an absent file would throw, so existence is tested first. Equal bytes cause no
    // write.
    if (!existsSync(file) || !read(path).equals(bytes)) writeAtomically(file, bytes);
  };
  const palette = read(`${MODELS.base}palette.png`);
  const list = STOCK_MODELS.map((entry) => {
    const settings = modelSettings(MODELS, entry.model);
    const { record, glb } = stockAsset(entry, settings, read(settings.file), palette);
    update(record.url, glb);
    return [entry.model.replace('/', ':'), record];
  });
  update(STOCK_LIST, Buffer.from(JSON.stringify(Object.fromEntries(list))));
}
