// The composition root of a world.
import { newMap } from '#content/documents/newDocument.ts';
import { INSTALLED_ADDONS } from '#content/packages/installedAddons.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { MATCH } from '#content/stock/match.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ModelFailure } from '#scene/modelFiles/outsideModel.ts';
import { loadWeaponModels } from '#scene/weaponModels.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { buildMap, MAPS } from '#simulation/map/mapCatalogue.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { installPackages } from './installPackages.ts';
import { PackageManager } from './packages/packageManager.ts';
import { World, type WorldOptions } from './world/world.ts';

export interface CreateOptions extends WorldOptions {
  /** Receives a status line for the loading screen. */
  readonly onProgress?: (text: string) => void;
}

/** Navigation grid dimensions in metres, for characters and for tanks (streets and open yards, not alleys). */
const CHARACTER_GRID = {
  clearance: CHARACTER.radius + 0.1,
  bodyLow: CHARACTER.stepUp - 0.3,
  // With any tolerance, low branches and eaves on a slope would stop a walker.
  bodyHigh: CHARACTER.height,
};
/** Authored stairs can have any pitch. */
const AUTHORED_CHARACTER_GRID = { ...CHARACTER_GRID, riserTolerance: 0.25 };
/** With more footing, few nodes fit on a narrow bridge, and no way leads over it. */
const TANK_GRID = { cell: 2, clearance: 2.4, bodyLow: 0.6, bodyHigh: 2.6, footing: 0.25 };

/** A model that can't be loaded is reported, and a plain shape or a stock gun is drawn in its place. */
async function loadPackageModels(world: World, packages: PackageManager): Promise<void> {
  const report = ({ owner, url, error }: ModelFailure): void => {
    const issue = `Package ${owner}: ${url}: ${reasonOf(error)}`;
    packages.note(issue);
    console.warn(issue);
  };
  await loadWeaponModels(report);
  await world.objectModels.loadAll(report);
}

/**
 * Installs the addons in a passing world. Their items, and the other rows of the stock tables, last for the process: an
 * editor offers them before it has a world.
 */
export async function installAddonItems(): Promise<void> {
  const map = await buildMap(documentMapDefinition(newMap({ size: 8 })));
  const nav = new NavGrid(map, CHARACTER_GRID);
  const world = new World(map, nav, nav);
  const packages = new PackageManager(world);
  world.packages = packages;
  packages.installAll([...INSTALLED_ADDONS]);
  world.dispose();
}

/** Creates a world on an installed map: the requested one, else the default, else the first. */
export async function createWorld(mapId: string = MATCH.map, options?: CreateOptions): Promise<World> {
  const definition = MAPS[mapId] ?? MAPS[MATCH.map] ?? Object.values(MAPS)[0];
  if (!definition) throw new Error('No maps installed. Install a map package in maps/.');
  return createFromDefinition(definition, options);
}

/** Creates a world from any map definition, installed or not. */
export async function createFromDefinition(
  definition: MapDefinition,
  options: CreateOptions = {},
): Promise<World> {
  const { presentation, onProgress } = options;
  const scene = presentation?.headless === false ? presentation.root : undefined;
  return createOnMap(await buildMap(definition, scene, onProgress), options);
}

/** Creates a world on a map that is already built. */
export async function createOnMap(map: BuiltMap, options: CreateOptions = {}): Promise<World> {
  const { presentation, onProgress } = options;
  await presentation?.loadCharacters?.(onProgress);
  onProgress?.('Working out where people can walk...');
  // Yield, so that the text is painted before the long synchronous work.
  await new Promise((resolve) => setTimeout(resolve, 0));
  const nav = new NavGrid(map, map.def.mapDocument ? AUTHORED_CHARACTER_GRID : CHARACTER_GRID);
  // A large map has coarse cells, to limit their number.
  const tankNav = new NavGrid(map, {
    ...TANK_GRID,
    cell: nav.cell > TANK_GRID.cell ? 2 * nav.cell : TANK_GRID.cell,
  });
  const world = new World(map, nav, tankNav, options);
  const packages = installPackages(world);
  if (!world.presentation.headless) await loadPackageModels(world, packages);
  await world.vehicleDefinitions.loadAll({
    onError: ({ id, error }) => packages.note(`Vehicle ${id} unavailable: ${error.message}`),
  });
  onProgress?.('Starting physics...');
  world.physics = await Physics.create(world);
  return world;
}
