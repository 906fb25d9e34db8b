// Small test maps: flat ground plus whatever the test builds.
import type { BuiltMap, MapRecord } from '../map/builtMap.ts';
import { Kit } from '../map/kit.ts';
import { addPlaces } from '../map/places.ts';

interface KitMapOptions extends Partial<MapRecord> {
  /** Half the map's side in metres; defaults to 16. */
  size?: number;
  navCell?: number;
}

/**
 * Builds a flat map, or one shaped by `heightAt`, from what `build` puts into the kit. Other
 * members given replace the defaults.
 */
export function kitMap(
  build: (kit: Kit) => void,
  { size = 16, navCell, ...members }: KitMapOptions = {},
): BuiltMap {
  const heightAt = members.heightAt ?? (() => 0);
  // The kit gets the same height function as the record, so both agree on the ground.
  const kit = new Kit(undefined, undefined, { heightAt }, members.lib);
  // Must come before the record, which reads the kit's counts as they are then.
  build(kit);
  const { solidIndex, colliderIndex, platformIndex } = kit;
  const record: MapRecord = {
    heightAt,
    nearestLand: () => undefined,
    regionAt: () => 'world',
    // Looks into the index at each call, so shapes that a test inserts or removes later are taken
    // into account.
    solidsAt: (x, z) => solidIndex.at(x, z),
    collidersAt: (x, z) => colliderIndex.at(x, z),
    platformsAt: (x, z) => platformIndex.at(x, z),
    solidIndex,
    colliderIndex,
    platformIndex,
    spawnPoints: kit.spawns,
    interest: kit.interest,
    anchors: kit.anchors,
    boatSpots: [],
    boatColliders: [],
    lamps: [],
    benches: [],
    chunks: [],
    bounds: { minX: -size, maxX: size, minZ: -size, maxZ: size },
    center: { x: 0, z: 0 },
    stats: {
      solids: kit.solidCount,
      colliders: kit.colliderCount,
      platforms: kit.platforms.length,
      models: 0,
      tris: 0,
      meshes: 0,
      modelFiles: 0,
    },
    layout: { blocks: [{ name: 'world', cx: 0, cz: 0 }] },
    ocean: false,
    ...members,
  };
  return addPlaces(record, { id: 'test', label: 'Test', blocks: {}, navCell });
}
