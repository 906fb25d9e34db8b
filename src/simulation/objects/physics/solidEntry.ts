// Fixed objects are in the map's solid index, so they block movement, rays and line of sight like walls.
import { OrientedRect } from '#core/orientedRect.ts';
import type { Solid } from '../../map/mapRecord.ts';
import type { HasMap, HasNavigation } from '../../world.ts';
import type { ObjectRecord, ObjectSnapshot } from '../state/objectRecord.ts';
import { bodyOf, headingOf, isUpright, sync } from '../state/pose.ts';

/** Solids are upright boxes: objects tilted further are not indexed. */
const MAX_TILT_RADIANS = 0.001;

/** Where a fixed object blocks the way. Undefined for one that is tilted, or that nothing collides with. */
export function solidOf({
  definition,
  position: [x, y, z],
  rotation,
}: Pick<ObjectSnapshot, 'definition' | 'position' | 'rotation'>): ObjectRecord['indexed'] {
  if (!definition.physics.collision || !isUpright(rotation, MAX_TILT_RADIANS)) return undefined;
  const [width, height, depth] = definition.size;
  const solid: Solid = {
    rect: OrientedRect.ofBox(x, z, width, depth, headingOf(rotation)),
    minY: y - height / 2,
    maxY: y + height / 2,
    effect: 'wood',
  };
  const reach = Math.hypot(width, depth) / 2 + 1;
  return { solid, bounds: [x - reach, z - reach, x + reach, z + reach] };
}

export function removeSolid(world: HasMap & HasNavigation, record: ObjectRecord): void {
  const { indexed } = record;
  if (!indexed) return;
  world.map.solidIndex.remove(indexed.solid, ...indexed.bounds);
  world.groundChanged(...indexed.bounds);
  record.indexed = undefined;
}

/** Re-indexes the object at its current pose if it is fixed and upright. Doors index their own leaves. */
export function indexSolid(world: HasMap & HasNavigation, record: ObjectRecord): void {
  removeSolid(world, record);
  const body = bodyOf(record);
  if (!body || body.isDynamic() || record.door) return;
  sync(record);
  const indexed = solidOf(record);
  if (!indexed) return;
  const { solid, bounds } = indexed;
  solid.dynamicObject = record;
  world.map.solidIndex.insert(solid, ...bounds);
  world.groundChanged(...bounds);
  record.indexed = indexed;
}
