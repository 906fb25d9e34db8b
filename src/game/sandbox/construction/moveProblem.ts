// Where a target can't be moved.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import { quaternionToEuler } from '#simulation/objects/state/pose.ts';
import { collidersOf } from '#simulation/physics/collidersOf.ts';
import { collisionGroup, G } from '#simulation/physics/collisionGroups.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import { isPieceAt, pieceOf, standingOf } from '../tools/buildingPieces.ts';
import type { ConstructionState, PlacedTarget, StagedMove } from './constructionState.ts';
import type { Refusal } from './history.ts';
import { carriedPose, loadOf } from './moveLoad.ts';
import { REACH_METRES } from './picking.ts';
import { type ConstructionTarget, isAlwaysFixed, type Pose, poseOf } from './target.ts';

const VEHICLES = collisionGroup(0xffff, G.VEHICLE);
/** Vehicles are lifted gently by what is lower, such as a floor. */
const LOW_METRES = 0.3;
/** Joints pull back gently what is moved by less. */
const MIN_STRETCH_METRES = 0.3;

/** Why the staged move can't be committed; empty if it can. */
export function moveProblem({ move, tool: { character }, world }: ConstructionState): string {
  if (!move) return '';
  const { bounds } = world;
  const { object } = move.target;
  const { x, y, z } = move.position;
  if (![x, y, z].every(Number.isFinite)) return 'Invalid destination';
  if (!character || character.eyeWorld(new V()).distanceTo(move.position) > REACH_METRES) {
    return 'Destination exceeds 25 meter reach';
  }
  const isInside = x >= bounds.minX && x <= bounds.maxX && z >= bounds.minZ && z <= bounds.maxZ;
  if (!isInside) return 'Destination is outside the map';
  if (isInVehicle(world, move.target, move, move.load)) return 'Too close to a vehicle';
  if (isHeldBack(world, move)) return 'Undo its joints first: they hold it to something that stays there';
  if (isTearing(world, move)) return 'Undo its joints first: what hangs on it is held elsewhere, too';
  if (!object || standingOf(object.definition) !== 'piece') return '';
  const { definition } = object;
  const rotation = quaternionToEuler(move.rotation, [0, 0, 0]);
  const isTaken = isPieceAt(world, pieceOf({ definition, position: [x, y, z], rotation }), object);
  return isTaken ? 'Something is built here already' : '';
}

/** Whether the target or its load would end inside a vehicle or boat, which the physics engine would throw away. */
export function isInVehicle(
  world: World,
  target: ConstructionTarget,
  to: Pose,
  load: readonly PlacedTarget[] = loadOf(world, target),
): boolean {
  const { physics } = world;
  const from = poseOf(target);
  const bodies = [target, ...load.map((part) => part.target)].flatMap(({ body }) => body ?? []);
  return bodies.some((body) => {
    if (!physics || !body.isValid()) return false;
    return collidersOf(body).some((collider) => {
      const now = {
        position: new V().copy(collider.translation()),
        rotation: new Quaternion().copy(collider.rotation()),
      };
      const then = carriedPose(now, from, to);
      then.position.y -= LOW_METRES;
      // Other than the body itself, which may be a vehicle's.
      return physics.rw.intersectionWithShape(
        then.position,
        then.rotation,
        collider.shape,
        undefined,
        VEHICLES,
        undefined,
        body,
      );
    });
  });
}

/** Why undo can't put the target back. */
export const returnRefusal = (world: World, target: ConstructionTarget, before: Pose): Refusal | undefined =>
  isInVehicle(world, target, before)
    ? { reason: `a vehicle stands where "${target.label}" was`, isLasting: true }
    : undefined;

/** Whether a joint to a wall, for example, would fling the target back as soon as it is unfrozen. */
function isHeldBack({ physics }: World, { target, load, position, before }: StagedMove): boolean {
  const { body } = target;
  if (!physics || !body?.isValid() || isAlwaysFixed(target)) return false;
  if (position.distanceTo(before.position) < MIN_STRETCH_METRES) return false;
  const carried = new Set([body, ...load.map((part) => part.target.body)].map((part) => part?.handle));
  return joinedBodies(physics, body, 'rigid', (part) => part === body).some(
    ({ handle }) => !carried.has(handle),
  );
}

/** Whether a chain of loose parts would stay behind, such as a bridge. Its joints would fling it about without end. */
function isTearing({ physics }: World, { target: { body }, load }: StagedMove): boolean {
  if (!physics || !body?.isValid()) return false;
  const carried = new Set(load.map(({ target }) => target.body?.handle));
  const looseParts = (from: RigidBody) =>
    joinedBodies(physics, from, 'rigid', (part) => part === from).filter((part) => part.isDynamic());
  return looseParts(body).some((part) => !carried.has(part.handle) && looseParts(part).length > 1);
}
