// The bundled city, built headless for benchmarks that need a full map.
import { resolve } from 'node:path';
import { MODELS } from '#content/stock/models.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { cityModelIds } from '#simulation/map/city/cityModels.ts';
import { stubLibrary } from '#simulation/map/city/testing/stubs.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import { addPlaces } from '#simulation/map/places.ts';
import definition from '../../bundled/maps/city/city.js';

const CITY = definition as unknown as CityMapDefinition;

/** Models that are not built yet are replaced by boxes, with a notice. */
export async function builtCity(): Promise<BuiltMap> {
  readAssetsFrom(resolve(import.meta.dirname, '../../dist'));
  const library = new ModelLibrary();
  const standIns = stubLibrary();
  const ids = cityModelIds(MODELS);
  let missing = 0;
  await Promise.all(
    ids.map(async (id) => {
      try {
        await library.loadAll(MODELS, [id]);
      } catch {
        missing++;
        library.models.set(id, standIns.get(id));
      }
    }),
  );
  if (missing > 0) console.log(`  (boxes stand in for ${missing} of ${ids.length} models)`);
  return addPlaces(await createCityMap(undefined, CITY, MODELS, undefined, { library }), CITY);
}
