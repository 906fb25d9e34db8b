// The bundled city's definition and models, for pages that run the sources.
import { MODELS } from '#content/stock/models.ts';
import { readAssetsWith } from '#scene/modelFiles/assetFiles.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import { cityModelIds } from '#simulation/map/city/cityModels.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import definition from '../../bundled/maps/city/city.js';

export const CITY = definition as unknown as CityMapDefinition;

readAssetsWith(async (address) => {
  const response = await fetch(`/${address}`);
  if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
  return new Uint8Array(await response.arrayBuffer());
});

let library: Promise<ModelLibrary> | undefined;

/** The city's models, loaded once a page. */
export const cityLibrary = (): Promise<ModelLibrary> => {
  library ??= ModelLibrary.load(MODELS, cityModelIds(MODELS));
  return library;
};
