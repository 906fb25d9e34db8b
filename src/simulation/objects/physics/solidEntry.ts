// Fixed objects are in the map's indexes, so they block movement, rays and line of sight like walls. People can stand on
// those that collide with the footprint of their asset, and walk over low, flat ones.
import type { ObjectDefinition, ObjectPhysics } from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, type SolidBox, solidBoxes } from '#content/documents/creatorProps.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../../map/mapRecord.ts';
import type { HasMap, HasNavigation } from '../../world.ts';
import type { IndexedObject, ObjectRecord, ObjectSnapshot } from '../state/objectRecord.ts';
import { bodyOf, orientation, sync } from '../state/pose.ts';
import { axesOf, axisAbove, STANCES, sliceBox, uprightBox } from './uprightBoxes.ts';

/** Solids are upright boxes: objects tilted further are not indexed. */
const MAX_TILT_RADIANS = 0.001;
/** Loose things are frozen as they lie, or as a player's hand has turned them. */
const MAX_FROZEN_TILT_RADIANS = 0.1;
/** In metres. People walk over flat things up to this height, such as a pressure plate, but not over a rail or a sign. */
const MAX_FLOOR_HEIGHT = 0.45;
/** The least upward component of a floor's normal: people walk up slopes of up to 50°. */
const MIN_FLOOR_NORMAL_Y = 0.64;
/** Metres beside a loose thing in which it still carries people. So nobody falls between two tires that touch. */
export const LOOSE_EDGE = 0.12;

type Indexes = Pick<BuiltMap, 'solidIndex' | 'platformIndex'>;

type Shape = Pick<ObjectDefinition, 'size' | 'asset' | 'assetYaw'>;

interface SolidThing extends Pick<ObjectSnapshot, 'position' | 'rotation'> {
  readonly definition: Shape & { readonly physics: Pick<ObjectPhysics, 'mode' | 'collision'> };
  readonly released?: boolean;
}

/** Where an object is solid: in the shape of its asset if people can stand on that, or else everywhere. */
export function solidPartsOf(definition: Shape): SolidBox[] {
  return assetCollision(definition) === undefined ? [wholeBox(definition.size)] : solidBoxes(definition);
}

export const wholeBox = ([width, high, depth]: Vector3Tuple): SolidBox => ({
  x: 0,
  z: 0,
  width,
  depth,
  low: 0,
  high,
});

/** Where a fixed object blocks the way. Undefined for one that is tilted and never loose, or that nothing collides with. */
export function solidsOf({
  definition,
  position,
  rotation,
  released,
}: SolidThing): IndexedObject | undefined {
  const { physics, size } = definition;
  const turn = orientation(rotation);
  const axes = axesOf(turn);
  const isLoose = physics.mode === 'dynamic' || released;
  const maxTilt = isLoose ? MAX_FROZEN_TILT_RADIANS : MAX_TILT_RADIANS;
  const upright = STANCES.find(([, up]) => Math.hypot(axes[up].x, axes[up].z) <= maxTilt);
  if (!physics.collision || !(upright || isLoose)) return undefined;
  const up = upright?.[1] ?? axisAbove(size, axes);
  const isFlat = size.every((length, axis) => axis === up || length > size[up]);
  const isFloor = assetCollision(definition) !== undefined || (isFlat && size[up] <= MAX_FLOOR_HEIGHT);
  const isWalkable = isFloor && Math.abs(axes[up].y) >= MIN_FLOOR_NORMAL_Y;
  const solids = solidPartsOf(definition).flatMap((part) => {
    const extent = [part.width, part.high - part.low, part.depth] as const;
    const middle = new V(part.x, (part.low + part.high - size[1]) / 2, part.z);
    middle.applyQuaternion(turn).add(new V(...position));
    const boxes = upright
      ? [uprightBox(middle, extent, axes, upright)]
      : sliceBox(middle, extent, axes, axes[up]);
    return boxes.map((box) => ({ ...box, effect: 'wood' as const, ...(isWalkable && { walkable: true }) }));
  });
  const reach = Math.hypot(...size.filter((_, axis) => !upright || axis !== up)) / 2 + 1;
  const [x, , z] = position;
  return {
    solids,
    platforms: isWalkable
      ? solids.map(({ rect, minY, maxY }) => ({
          rect,
          top: maxY,
          thickness: Math.min(PLATFORM_THICKNESS, maxY - minY),
          ...(isLoose && { edge: LOOSE_EDGE }),
        }))
      : [],
    bounds: [x - reach, z - reach, x + reach, z + reach],
  };
}

export function insertSolids({ solidIndex, platformIndex }: Indexes, indexed: IndexedObject): void {
  for (const solid of indexed.solids) solidIndex.insert(solid, ...indexed.bounds);
  for (const platform of indexed.platforms) platformIndex.insert(platform, ...indexed.bounds);
}

export function removeSolids({ solidIndex, platformIndex }: Indexes, indexed: IndexedObject): void {
  for (const solid of indexed.solids) solidIndex.remove(solid, ...indexed.bounds);
  for (const platform of indexed.platforms) platformIndex.remove(platform, ...indexed.bounds);
}

/** Takes the object out of the map's indexes. */
export function unindexObject(world: HasMap & HasNavigation, record: ObjectRecord): void {
  const { indexed } = record;
  if (!indexed) return;
  removeSolids(world.map, indexed);
  world.groundChanged(...indexed.bounds);
  record.indexed = undefined;
}

/** Re-indexes the object at its current pose if it is fixed and upright. Doors index their own leaves. */
export function indexObject(world: HasMap & HasNavigation, record: ObjectRecord): void {
  unindexObject(world, record);
  const body = bodyOf(record);
  if (!body || body.isDynamic() || record.door) return;
  sync(record);
  const indexed = solidsOf(record);
  if (!indexed) return;
  for (const solid of indexed.solids) solid.dynamicObject = record;
  insertSolids(world.map, indexed);
  world.groundChanged(...indexed.bounds);
  record.indexed = indexed;
}
