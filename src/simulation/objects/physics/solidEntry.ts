// Fixed objects and frozen props are in the map's indexes, so they block movement, rays and line of sight like walls. People
// can stand on those that collide with the footprint of their asset, and walk over low, flat ones.
import type { ObjectDefinition, ObjectPhysics } from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, type SolidBox, solidBoxes } from '#content/documents/creatorProps.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../../map/mapRecord.ts';
import type { PropRecord } from '../../physics/physicsState.ts';
import type { HasMap, HasNavigation } from '../../world.ts';
import type { IndexedObject, ObjectRecord, ObjectSnapshot } from '../state/objectRecord.ts';
import { bodyOf, orientation, quaternionToEuler, sync } from '../state/pose.ts';

/** Solids are upright boxes: objects tilted further are not indexed. */
const MAX_TILT_RADIANS = 0.001;
/** Loose things are frozen as they lie, or as a player's hand has turned them. */
const MAX_FROZEN_TILT_RADIANS = 0.1;
/** In metres. People walk over flat things up to this height, such as a pressure plate, but not over a rail or a sign. */
const MAX_FLOOR_HEIGHT = 0.45;

type Axis = 0 | 1 | 2;

/** An object's own axes as it may stand: upright, or a panel on its edge and a beam on its end. */
const STANCES: readonly (readonly [across: Axis, up: Axis, ahead: Axis])[] = [
  [0, 1, 2],
  [1, 0, 2],
  [0, 2, 1],
];

type Indexes = Pick<BuiltMap, 'solidIndex' | 'platformIndex'>;

type Shape = Pick<ObjectDefinition, 'size' | 'asset' | 'assetYaw'>;

interface SolidThing extends Pick<ObjectSnapshot, 'position' | 'rotation'> {
  readonly definition: Shape & { readonly physics: Pick<ObjectPhysics, 'mode' | 'collision'> };
  readonly released?: boolean;
}

/** Where an object is solid: in the shape of its asset if people can stand on that, or else everywhere. */
export function solidPartsOf(definition: Shape): SolidBox[] {
  const [width, height, depth] = definition.size;
  if (assetCollision(definition) !== undefined) return solidBoxes(definition);
  return [{ x: 0, z: 0, width, depth, low: 0, high: height }];
}

/** Where a fixed object blocks the way. Undefined for one that is tilted, or that nothing collides with. */
export function solidsOf({
  definition,
  position: [x, y, z],
  rotation,
  released,
}: SolidThing): IndexedObject | undefined {
  const { physics, size } = definition;
  const turn = orientation(rotation);
  const directionOf = (axis: Axis): V => new V().setComponent(axis, 1).applyQuaternion(turn);
  const maxTilt = physics.mode === 'dynamic' || released ? MAX_FROZEN_TILT_RADIANS : MAX_TILT_RADIANS;
  const stance = STANCES.find(([, up]) => directionOf(up).setY(0).length() <= maxTilt);
  if (!physics.collision || !stance) return undefined;
  const [across, up, ahead] = stance;
  const heading = directionOf(ahead);
  const yaw = Math.atan2(heading.x, heading.z);
  const isLowAndFlat = size[up] <= MAX_FLOOR_HEIGHT && size[up] < Math.min(size[across], size[ahead]);
  const isFloor = assetCollision(definition) !== undefined || isLowAndFlat;
  const solids = solidPartsOf(definition).map((box) => {
    const extent = [box.width, box.high - box.low, box.depth] as const;
    const middle = new V(box.x, (box.low + box.high - size[1]) / 2, box.z).applyQuaternion(turn);
    return {
      rect: OrientedRect.ofBox(x + middle.x, z + middle.z, extent[across], extent[ahead], yaw),
      minY: y + middle.y - extent[up] / 2,
      maxY: y + middle.y + extent[up] / 2,
      effect: 'wood' as const,
      ...(isFloor && { walkable: true }),
    };
  });
  const reach = Math.hypot(size[across], size[ahead]) / 2 + 1;
  return {
    solids,
    platforms: isFloor
      ? solids.map(({ rect, minY, maxY }) => ({
          rect,
          top: maxY,
          thickness: Math.min(PLATFORM_THICKNESS, maxY - minY),
        }))
      : [],
    bounds: [x - reach, z - reach, x + reach, z + reach],
  };
}

/** Where a frozen prop blocks the way. A round one does so as the upright box that fits into it, however it is rolled. */
export function propSolids(
  { shape, size, radius = 0, height = 0 }: PropDefinition,
  position: Vector3Tuple,
  turn: Quaternion,
): IndexedObject | undefined {
  const boxSolids = (box: Vector3Tuple, rotation: Vector3Tuple): IndexedObject | undefined =>
    solidsOf({
      definition: { size: box, physics: { mode: 'dynamic', collision: true } },
      position,
      rotation,
    });
  if (size) return boxSolids(size, quaternionToEuler(turn, [0, 0, 0]));
  const width = radius * Math.SQRT2;
  if (shape === 'ball') return boxSolids([width, 2 * radius, width], [0, 0, 0]);
  const axis = new V(0, 1, 0).applyQuaternion(turn);
  const stands = Math.abs(axis.y) > Math.SQRT1_2;
  if (stands) return boxSolids([width, height, width], [0, 0, 0]);
  return boxSolids([width, 2 * radius, height], [0, Math.atan2(axis.x, axis.z), 0]);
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

/** Re-indexes the prop at its current pose if it is frozen. */
export function indexProp(world: HasMap & HasNavigation, prop: PropRecord): void {
  prop.unindex?.();
  prop.unindex = undefined;
  const { def, body } = prop;
  if (body.isDynamic()) return;
  const { x, y, z } = body.translation();
  const indexed = propSolids(def, [x, y, z], new Quaternion().copy(body.rotation()));
  if (!indexed) return;
  insertSolids(world.map, indexed);
  world.groundChanged(...indexed.bounds);
  prop.unindex = () => {
    removeSolids(world.map, indexed);
    world.groundChanged(...indexed.bounds);
  };
}
