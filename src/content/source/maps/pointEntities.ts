// What becomes of entities without geometry: spawn objects, door markers, or a count in the report.
import type { MapObject } from '#content/documents/mapDocument.ts';
import { isReservedKey } from '#core/plainData.ts';
import type { MutableVector3Tuple } from '#core/vector.ts';
import { type BspEntity, classOf, vector } from './bspEntities.ts';
import { convert, roundedPoint, toRadians } from './coordinates.ts';

export type SourceDoorMarker = { position: MutableVector3Tuple; yaw: number; model: string; name: string };

/**
 * Anchored at both ends, so a longer or different name such as `info_player_teamspawn` is not a
 * spawn.
 */
const SPAWN_CLASSES = /^info_player_(?:start|deathmatch|counterterrorist|terrorist|combine|rebel)$/;

const isSpawn = (entity: BspEntity): boolean => SPAWN_CLASSES.test(classOf(entity));
const positionOf = (entity: BspEntity): MutableVector3Tuple =>
  roundedPoint(convert(vector(entity, 'origin')));

/**
 * Filtering comes first, so the numbers count spawns and not entities. The file's order is kept,
 * and the first spawn becomes the start position of the map. The entity's angles are not used.
 */
export const spawnObjects = (entities: readonly BspEntity[]): MapObject[] =>
  entities.filter(isSpawn).map((entity, index) => ({
    id: `bsp-spawn-${index}`,
    type: 'spawn',
    label: `Source player spawn ${index + 1}`,
    position: positionOf(entity),
    size: [0.7, 1.8, 0.7],
    yaw: 0,
    color: 0x7ee4d0,
    properties: {},
  }));

/**
 * These doors are also counted by `unsupportedEntities`, since a marker is only a record. Of the
 * angles only the second, the yaw, is kept.
 */
export const doorMarkers = (entities: readonly BspEntity[]): SourceDoorMarker[] =>
  entities
    .filter((entity) => classOf(entity) === 'prop_door_rotating')
    .map((entity) => ({
      position: positionOf(entity),
      yaw: toRadians(vector(entity, 'angles')[1]),
      model: entity.get('model') ?? '',
      name: entity.get('targetname') ?? '',
    }));

/** Class name → count, sorted by name, of everything but the world and the spawns. */
export function unsupportedEntities(entities: readonly BspEntity[]): Record<string, number> {
  // A Map has no inherited entries, so a class named `toString` starts at 0 like the others.
  const counts = new Map<string, number>();
  for (const entity of entities) {
    const name = classOf(entity);
    // Reserved names are left out because the result is a plain object with the class names as
    // keys.
    if (name === 'worldspawn' || isSpawn(entity) || isReservedKey(name)) continue;
    counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  // The names are unique, so the comparison needs no case for equality.
  return Object.fromEntries([...counts].sort(([a], [b]) => (a < b ? -1 : 1)));
}
