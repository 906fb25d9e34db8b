// Fixed objects stand in the map's index of solids, so that people, rays and sight meet them like walls.
import { OrientedRect } from '#core/orientedRect.ts';
import type { Solid } from '../map/mapRecord.ts';
import type { HasMap, HasWays } from '../world.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { bodyOf, headingOf, isUpright, sync } from './pose.ts';

/** Solids are upright boxes: what leans more than so many radians is none. */
const MOST_LEAN = 0.001;

export function removeSolid(world: HasMap & HasWays, record: ObjectRecord): void {
  const { indexed } = record;
  if (!indexed) return;
  world.map.solidIndex.remove(indexed.solid, ...indexed.bounds);
  world.groundChanged(...indexed.bounds);
  record.indexed = undefined;
}

/** Puts the object where it stands now, if it is one that stands. Doors see to their leaves themselves. */
export function indexSolid(world: HasMap & HasWays, record: ObjectRecord): void {
  removeSolid(world, record);
  const { definition, door, position, rotation } = record;
  const body = bodyOf(record);
  if (!body || body.isDynamic() || door || !definition.physics.collision) return;
  sync(record);
  if (!isUpright(rotation, MOST_LEAN)) return;
  const [x, y, z] = position;
  const [width, height, depth] = definition.size;
  const solid: Solid = {
    rect: OrientedRect.ofBox(x, z, width, depth, headingOf(rotation)),
    minY: y - height / 2,
    maxY: y + height / 2,
    effect: 'wood',
    dynamicObject: record,
  };
  const reach = Math.hypot(width, depth) / 2 + 1;
  const bounds = [x - reach, z - reach, x + reach, z + reach] as const;
  world.map.solidIndex.insert(solid, ...bounds);
  world.groundChanged(...bounds);
  record.indexed = { solid, bounds };
}
