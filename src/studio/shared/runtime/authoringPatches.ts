// Applies edits to a running authoring world. Blocks, props, doors, markers and the terrain's heights and paint are
// patched in place; everything else needs a new world.
import { lacksModel } from '#content/documents/creatorProps.ts';
import type { MapDocument, MapObject, Shared } from '#content/documents/mapDocument.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { sameData } from '#core/plainData.ts';
import { validateDoor, withoutModel } from '#simulation/doors/createDoor.ts';
import { liveObjectEdits } from '#simulation/editing/liveObjectEdits.ts';
import { objectChanges } from '#simulation/editing/objectChanges.ts';
import type { RuntimePatch } from '#simulation/editing/studioRuntime.ts';
import { isInCoordinateRange } from '#simulation/map/document/documentMapDefinition.ts';
import { documentSpots } from '#simulation/map/document/documentSpots.ts';
import { hasSameLayout, showTerrain } from './groundMesh.ts';
import type { StudioWorld } from './studioWorld.ts';

type Document = Shared<MapDocument>;

const isDoor = ({ type }: Shared<MapObject>): boolean => type === 'door';
export const isMarker = ({ type }: Shared<MapObject>): boolean =>
  type === 'spawn' || type === 'point' || type === 'zone';

/** The model that the installed version of an object's pack doesn't have, if that is so. */
export const missingModel = (
  object: Shared<MapObject>,
  { objectModels }: Pick<StudioWorld, 'objectModels'>,
): string | undefined =>
  lacksModel(object) || (object.model !== undefined && !objectModels.has(object.model))
    ? (object.asset ?? object.model)
    : undefined;

/** Returns the `preparePatch` of a world that was built from `initial`. */
export function authoringPatches(
  world: StudioWorld,
  initial: Document,
): (next: Document) => Promise<RuntimePatch | undefined> {
  /** The grid that the map's height queries read. */
  const terrain = initial.data.terrain as TerrainGrid;
  const staticPart = (document: Document): Document => {
    const objects = document.data.objects.filter((object) => !isDoor(object) && !isMarker(object));
    return { ...document, data: { ...document.data, terrain, objects } };
  };
  const prepareObjects = liveObjectEdits(world, staticPart(initial));
  /** A door without its model is a plain one, so that the map can be opened and mended. */
  const shownDoor = (door: Shared<MapObject>): MapObject =>
    missingModel(door, world) === undefined ? (door as MapObject) : withoutModel(door as MapObject);
  let current = initial;
  let isColliderStale = false;
  // Rebuilding the collider is slow on a large map, and only a simulated world needs it.
  world.events.on('simulationStep', () => {
    if (isColliderStale) world.physics?.rebuildTerrain();
    isColliderStale = false;
  });

  return async (next) => {
    const { objects } = next.data;
    if (!hasSameLayout(terrain, next.data.terrain) || !isInCoordinateRange(next.data)) return undefined;
    const doors = objectChanges(current.data.objects.filter(isDoor), objects.filter(isDoor));
    for (const door of doors.added) validateDoor(shownDoor(door), world, new Set());
    const patch = await prepareObjects(staticPart(next));
    if (!patch) return undefined;
    return {
      commit() {
        patch.commit();
        for (const id of doors.removed) world.doors.remove(id);
        for (const door of doors.added) world.doors.create(shownDoor(door));
        if (!sameData(current.data.terrain, next.data.terrain)) {
          Object.assign(terrain, { paint: undefined, surface: undefined }, next.data.terrain);
          showTerrain(world.map, terrain);
          world.presentation.showSeabed(world.map);
          isColliderStale = true;
        }
        Object.assign(world.map, documentSpots(next.data));
        current = next;
        world.map.def.mapDocument = next;
      },
      dispose: patch.dispose,
    };
  };
}
