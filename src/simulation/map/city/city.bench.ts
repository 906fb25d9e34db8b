// The city built without a window, beside what reading and parsing its model files takes.
import { resolve } from 'node:path';
import { MODELS } from '#content/stock/models.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';
import { readModelMeshes } from '#scene/modelFiles/modelMeshes.ts';
import { modelSettings } from '#scene/staticModels/modelSettings.ts';
import CITY from '../../../../bundled/maps/city/city.js';
import { compare, timeAsync } from '../../../../tools/bench/measure.ts';
import type { MapDefinition } from '../mapDefinition.ts';
import { createCityMap } from './cityMap.ts';
import { cityModelIds } from './cityModels.ts';

readAssetsFrom(resolve(import.meta.dirname, '../../../../dist'));
const files = cityModelIds(MODELS).map((id) => modelSettings(MODELS, id).file);

const parse = await timeAsync(() =>
  Promise.all(files.map(async (file) => readModelMeshes(await readAsset(file), file, readAsset))),
);
const build = await timeAsync(async () =>
  createCityMap(undefined, CITY as unknown as MapDefinition, MODELS, undefined, {}),
);
compare('city, built headless', build, `reading and parsing its ${files.length} model files`, parse, 1.5);
