// Frozen props are in the map's indexes, like frozen objects.
import type { PropDefinition } from '#content/stock/props.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { PropRecord } from '../../physics/physicsState.ts';
import type { HasMap, HasNavigation } from '../../world.ts';
import type { IndexedObject } from '../state/objectRecord.ts';
import { orientation, quaternionToEuler } from '../state/pose.ts';
import { insertSolids, removeSolids, solidsOf } from './solidEntry.ts';

interface TurnedBox {
  readonly size: Vector3Tuple;
  readonly turn: Quaternion;
}

/** The box as which a prop carries people and blocks the way: a round one as what fits into it, however it is rolled. */
export function propBox(
  { shape, size, radius = 0, height = 0 }: PropDefinition,
  turn: Quaternion,
): TurnedBox {
  if (size) return { size, turn };
  const width = radius * Math.SQRT2;
  if (shape === 'ball') return { size: [width, 2 * radius, width], turn: new Quaternion() };
  const axis = new V(0, 1, 0).applyQuaternion(turn);
  const stands = Math.abs(axis.y) > Math.SQRT1_2;
  if (stands) return { size: [width, height, width], turn: new Quaternion() };
  return { size: [width, 2 * radius, height], turn: orientation([0, Math.atan2(axis.x, axis.z), 0]) };
}

/** Where a frozen prop blocks the way. */
export function propSolids(
  def: PropDefinition,
  position: Vector3Tuple,
  rotation: Quaternion,
): IndexedObject | undefined {
  const { size, turn } = propBox(def, rotation);
  const definition = { size, physics: { mode: 'dynamic', collision: true } } as const;
  return solidsOf({ definition, position, rotation: quaternionToEuler(turn, [0, 0, 0]) });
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
