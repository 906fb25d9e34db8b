/*
 * Turns a city definition into the `MapRecord` through which the rest of the program queries the
 * map. The definition becomes a layout with a grid of named regions, the grid yields the terrain,
 * and both feed one `Kit`. Huts, open buildings and the furnishing then all place through that
 * kit, so their order affects what ground is still free for later ones. `kit.finish()` follows the
 * last placement, and the record is assembled from the kit's indexes and lists after that.
 */
import type { Bounds } from '#core/bounds.ts';
import { StaticGroup } from '#scene/staticGroup.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import { Group } from '#scene/three.ts';
import { Kit } from '../kit.ts';
import type { CityMapDefinition, MapBuilder, RegionSettings } from '../mapDefinition.ts';
import type { MapRecord } from '../mapRecord.ts';
import { buildTerrain } from '../terrain.ts';
import { bathingHut } from './bathingHut.ts';
import { buildingStyle } from './buildingStyles/buildingStyles.ts';
import { validateCityDefinition } from './cityDefinition.ts';
import { buildLayout, type CityBlock } from './cityLayout.ts';
import { cityModelIds, validateCityModels } from './cityModels.ts';
import { furnishCity } from './furnishCity.ts';
import { tileGround } from './groundTiles.ts';
import { openBuilding } from './openBuilding/openBuilding.ts';

/** Tile size for merging shapes into meshes. */
const SHAPE_TILE_METRES = 96;
/** Margin of the map's bounds around the city. */
const BOUNDS_MARGIN_METRES = 20;

/** Builds a city from a layout of letters, deterministically and identically with or without a scene. */
export const createCityMap: MapBuilder = async (scene, MAP, MODELS, onProgress, options) => {
  // Both checks throw, so a bad definition or model table stops the build before any model is
  // loaded.
  validateCityDefinition(MAP);
  validateCityModels(MODELS);
  const layout = buildLayout(MAP);
  const { grid } = layout;
  const terrain = buildTerrain(grid, regionSettings(MAP), MAP.seed);

  onProgress?.('Loading buildings...');
  // A library passed in the options is used as it is, and nothing is loaded.
  const lib = options.library ?? (await ModelLibrary.load(MODELS, cityModelIds(MODELS)));

  onProgress?.('Building the city...');
  // Everything goes into one group that is added to the scene last, so a failed build leaves nothing behind.
  const city = scene && new StaticGroup();
  // Without a scene `city` is undefined, yet the kit receives the same calls in the same order,
  // which keeps solids and spawn points equal in both cases.
  const kit = new Kit(city, grid, terrain, lib, SHAPE_TILE_METRES);
  // First, so that they claim their ground before trees are scattered.
  const doorDefinitions = (MAP.huts ?? []).map((hut, n) => bathingHut(kit, hut, `hut-${n + 1}`));
  for (const building of MAP.openBuildings ?? []) {
    openBuilding(kit, building, buildingStyle(building));
  }
  furnishCity(kit, layout, MAP, MODELS);
  kit.finish();
  if (scene && city) {
    const ground = terrain.buildMesh(new Group(), MAP.terrainCell);
    city.add(tileGround(ground));
    city.name = 'city';
    scene.add(city);
  }

  const record: MapRecord = {
    heightAt: terrain.heightAt,
    nearestLand: terrain.nearestLand,
    // Positions for which the grid has no name count as sea, so callers get a region everywhere.
    regionAt: (x, z) => grid.nameAt(x, z) ?? 'sea',
    solidsAt: (x, z) => kit.solidIndex.at(x, z),
    collidersAt: (x, z) => kit.colliderIndex.at(x, z),
    platformsAt: (x, z) => kit.platformIndex.at(x, z),
    solidIndex: kit.solidIndex,
    colliderIndex: kit.colliderIndex,
    platformIndex: kit.platformIndex,
    spawnPoints: kit.spawns,
    interest: kit.interest,
    anchors: kit.anchors,
    boatSpots: kit.boatSpots,
    boatColliders: kit.boatColliders,
    lamps: kit.lamps,
    benches: kit.benches,
    doorDefinitions,
    chunks: kit.chunks,
    bounds: expandBounds(layout.bounds, BOUNDS_MARGIN_METRES),
    center: centroid(layout.blocks),
    stats: {
      solids: kit.solidCount,
      colliders: kit.colliderCount,
      platforms: kit.platforms.length,
      models: kit.modelCount,
      tris: kit.trisPlaced,
      meshes: kit.chunks.length,
      modelFiles: lib.models.size,
    },
    layout,
    grid,
    lib,
  };
  return record;
};

/** Terrain settings by region name; of definitions that share a name the last one wins. */
export function regionSettings(MAP: CityMapDefinition): Map<string, RegionSettings> {
  const { groundHeight: height, road, edge } = MAP;
  const settings = new Map<string, RegionSettings>([
    ['sea', {}],
    ['road', { height, level: true, paved: true, ground: road.ground }],
    ['edge', { height, paved: true, ground: edge.ground }],
  ]);
  for (const block of Object.values(MAP.blocks)) {
    // The block's own properties are spread last and win over the defaults for `height` and
    // `paved`. Blocks named 'sea' are skipped, so the sea keeps its empty settings.
    if (block.name !== 'sea') settings.set(block.name, { height, paved: !block.beach, ...block });
  }
  return settings;
}

/**
 * With a margin of 20, a range from 0 to 100 becomes -20 to 120.
 */
const expandBounds = ({ minX, maxX, minZ, maxZ }: Bounds, margin: number): Bounds => ({
  minX: minX - margin,
  maxX: maxX + margin,
  minZ: minZ - margin,
  maxZ: maxZ + margin,
});

/**
 * The mean of the block centres, each with equal weight whatever the block's size: centres at -32
 * and 32 give 0. It needs at least one block, as 0 / 0 is NaN.
 */
const centroid = (blocks: readonly CityBlock[]): { x: number; z: number } => ({
  x: blocks.reduce((sum, { cx }) => sum + cx, 0) / blocks.length,
  z: blocks.reduce((sum, { cz }) => sum + cz, 0) / blocks.length,
});
