import { MODELS } from '#content/stock/models.ts';
import type { Object3D } from '#scene/three.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { TestWorld } from '#simulation/testing/testWorld.ts';
import { CITY, cityLibrary } from './browser/cityAssets.ts';
import { mapDigest } from './mapDigest.ts';

/** Builds the bundled city and digests it. Runs in Node and in a page. */
export async function cityDigest(scene?: Object3D) {
  const library = await cityLibrary();
  const map = addPlaces(await createCityMap(scene, CITY, MODELS, undefined, { library }), CITY);
  const nav = new NavGrid(map);
  const tankNav = new NavGrid(map, { cell: 2, clearance: 2.4 });
  return mapDigest(Object.assign(new TestWorld(map), { nav, tankNav }));
}
