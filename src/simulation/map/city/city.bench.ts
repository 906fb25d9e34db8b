// A headless build of the city from its files, compared with only reading and parsing them: with three.js's general
// model loader and with our own reader.
import { resolve } from 'node:path';
import { MODELS } from '#content/stock/models.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';
import { readModelMeshes } from '#scene/modelFiles/modelMeshes.ts';
import { modelSettings } from '#scene/staticModels/modelSettings.ts';
import { ModelLoader } from '#scene/three.ts';
import { compare, timeAsync } from '#testing/bench/measure.ts';
import CITY from '../../../../bundled/maps/city/city.js';
import type { MapDefinition } from '../mapDefinition.ts';
import { createCityMap } from './cityMap.ts';
import { cityModelIds } from './cityModels.ts';

readAssetsFrom(resolve(import.meta.dirname, '../../../../dist'));
const files = cityModelIds(MODELS).map((id) => modelSettings(MODELS, id).file);
const runs = { runs: 15, warmUp: 5 };

// The general loader needs a DOM for images; it logs an error and continues without the texture.
Object.assign(globalThis, { self: globalThis });
const { error } = console;
console.error = () => {};
const general = await timeAsync(async () => {
  const loader = new ModelLoader();
  await Promise.all(
    files.map(async (file) => loader.parseAsync(new Uint8Array(await readAsset(file)).buffer, '')),
  );
}, runs);
console.error = error;
const own = await timeAsync(
  () => Promise.all(files.map(async (file) => readModelMeshes(await readAsset(file), file, readAsset))),
  runs,
);
const build = await timeAsync(
  async () => createCityMap(undefined, CITY as unknown as MapDefinition, MODELS, undefined, {}),
  runs,
);
compare(
  'the city, built headless',
  build,
  `the general loader reading its ${files.length} models`,
  general,
  1.5,
);
compare('the same', build, 'our own reader reading them', own);
