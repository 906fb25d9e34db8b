// Fixed objects are in the map's indexes, so they block movement, rays and line of sight like walls. People can stand on
// those that collide with the footprint of their asset.
import { assetCollision, type SolidBox, solidBoxes } from '#content/documents/creatorProps.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import type { HasMap, HasNavigation } from '../../world.ts';
import type { IndexedObject, ObjectRecord, ObjectSnapshot } from '../state/objectRecord.ts';
import { bodyOf, headingOf, isUpright, sync } from '../state/pose.ts';

/** Solids are upright boxes: objects tilted further are not indexed. */
const MAX_TILT_RADIANS = 0.001;

type Indexes = Pick<BuiltMap, 'solidIndex' | 'platformIndex'>;

/** Where an object is solid: in the shape of its asset if people can stand on that, or else everywhere. */
export function solidPartsOf(definition: ObjectSnapshot['definition']): SolidBox[] {
  const [width, height, depth] = definition.size;
  if (assetCollision(definition) !== undefined) return solidBoxes(definition);
  return [{ x: 0, z: 0, width, depth, low: 0, high: height }];
}

/** Where a fixed object blocks the way. Undefined for one that is tilted, or that nothing collides with. */
export function solidsOf({
  definition,
  position: [x, y, z],
  rotation,
}: Pick<ObjectSnapshot, 'definition' | 'position' | 'rotation'>): IndexedObject | undefined {
  if (!definition.physics.collision || !isUpright(rotation, MAX_TILT_RADIANS)) return undefined;
  const [width, height, depth] = definition.size;
  const hasShape = assetCollision(definition) !== undefined;
  const yaw = headingOf(rotation);
  const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
  const base = y - height / 2;
  const solids = solidPartsOf(definition).map((box) => ({
    rect: OrientedRect.ofBox(
      x + box.x * cos + box.z * sin,
      z - box.x * sin + box.z * cos,
      box.width,
      box.depth,
      yaw,
    ),
    minY: base + box.low,
    maxY: base + box.high,
    effect: 'wood' as const,
    ...(hasShape && { walkable: true }),
  }));
  const reach = Math.hypot(width, depth) / 2 + 1;
  return {
    solids,
    platforms: hasShape ? solids.map(({ rect, maxY }) => ({ rect, top: maxY })) : [],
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
