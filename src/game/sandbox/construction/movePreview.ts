// Moves a target that isn't dynamic: a preview follows the crosshair until a click commits it.
import { assert } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';
import { quaternionToEuler } from '#simulation/objects/state/pose.ts';
import { collisionGroup, G } from '#simulation/physics/collisionGroups.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import { isPieceAt, pieceOf, standingOf } from '../tools/buildingPieces.ts';
import { movedSpot } from '../tools/placement.ts';
import type { ConstructionState, PlacedTarget, StagedMove } from './constructionState.ts';
import { editEntry } from './history.ts';
import { buildTargetInfo, editRefusalOf, isAllowed, isEditable } from './permission.ts';
import { REACH_METRES } from './picking.ts';
import {
  applyPose,
  type ConstructionTarget,
  halfHeight,
  heldSize,
  isAlwaysFixed,
  isLive,
  type Pose,
  poseOf,
  previewSize,
  stopBody,
  straighten,
  targetOf,
} from './target.ts';

const UP = new V(0, 1, 0);
const VEHICLES = collisionGroup(0xffff, G.VEHICLE);
/** Vehicles are lifted gently by what is lower, such as a floor. */
const LOW_METRES = 0.3;
const MAX_DRIFT_METRES = 0.0001;
const MIN_ROTATION_DOT = 0.99999;
/** Radians. Whoever turns something sideways with the mouse tilts it by less. */
const MAX_UNMEANT_TILT = 0.1;

/** Returns false if the target can't be moved this way. */
export function beginMove(state: ConstructionState, target: ConstructionTarget | undefined): boolean {
  const { tool, world } = state;
  if (!target || !isAllowed(tool, target, 'grab') || target.body?.isDynamic()) return false;
  // What the map fixed in place stays there unless the mode says otherwise.
  const info = buildTargetInfo(world, target);
  if (info.owner === undefined && !tool.canBuild(info, 'grab')) return false;
  state.move = {
    target,
    ...poseOf(target),
    size: previewSize(target),
    load: loadOf(world, target),
    lift: 0,
    turned: poseOf(target).rotation,
    before: poseOf(target),
  };
  tool.say(
    'Move preview: aim destination · R + mouse rotates · click commits · right click / Escape cancels',
  );
  return true;
}

/** Moves the preview to where the character aims. */
export function aimMove(world: World, character: Character, move: StagedMove): void {
  const { target, position, rotation, turned, size, before } = move;
  const { base, yaw } = movedSpot(world, character, target.object?.id, turned, before.position);
  if (yaw === undefined) rotation.copy(turned);
  else rotation.setFromAxisAngle(UP, yaw);
  const { x, y, z } = base;
  const water = waterSurface(world.map, x, z);
  // A board that was frozen on a beach leans like it, and nobody could walk on it.
  if (world.map.heightAt(x, z) < water && y <= water && !isTiltedByHand(move)) straighten(rotation);
  move.lift = liftFor(world, move, base);
  position.copy(base).y += halfHeight(size, rotation) + move.lift;
}

function isTiltedByHand({ turned, before }: StagedMove): boolean {
  const turn = turned.clone().multiply(before.rotation.clone().invert());
  return UP.clone().applyQuaternion(turn).angleTo(UP) > MAX_UNMEANT_TILT;
}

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
  if (isTearing(world, move)) return 'Undo its joints first: what hangs on it is held elsewhere, too';
  if (!object || standingOf(object.definition) !== 'piece') return '';
  const { definition } = object;
  const rotation = quaternionToEuler(move.rotation, [0, 0, 0]);
  const isTaken = isPieceAt(world, pieceOf({ definition, position: [x, y, z], rotation }), object);
  return isTaken ? 'Something is built here already' : '';
}

/** Whether the target or its load would end inside a vehicle or boat, which the physics engine would throw away. */
function isInVehicle(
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
    return Array.from({ length: body.numColliders() }, (_, n) => body.collider(n)).some((collider) => {
      const now = {
        position: new V().copy(collider.translation()),
        rotation: new Quaternion().copy(collider.rotation()),
      };
      const then = carriedPose(now, from, to);
      then.position.y -= LOW_METRES;
      const { shape } = collider;
      return physics.rw.intersectionWithShape(then.position, then.rotation, shape, undefined, VEHICLES);
    });
  });
}

/** Whether a chain of loose parts would stay behind, such as a bridge. Its joints would fling it about without end. */
function isTearing({ physics }: World, { target: { body }, load }: StagedMove): boolean {
  if (!physics || !body?.isValid()) return false;
  const carried = new Set(load.map(({ target }) => target.body?.handle));
  const looseParts = (from: RigidBody) =>
    joinedBodies(physics, from, 'rigid', (part) => part === from).filter((part) => part.isDynamic());
  return looseParts(body).some((part) => !carried.has(part.handle) && looseParts(part).length > 1);
}

/** All that is hinged or welded to the target, frozen or not, unless something that stays where it is holds it, too. */
function loadOf(world: World, { body }: ConstructionTarget): PlacedTarget[] {
  const { physics } = world;
  if (!physics || !body) return [];
  const follows = (part: RigidBody): boolean => {
    const target = part === body ? undefined : targetOf(world, part.userData);
    return !!target && !target.object?.door && !isAlwaysFixed(target);
  };
  const partsWith = (part: RigidBody) => joinedBodies(physics, part, 'rigid', follows);
  const parts = partsWith(body);
  const held = new Set(parts.filter((part) => part !== body && !follows(part)).flatMap(partsWith));
  return parts
    .filter((part) => follows(part) && !held.has(part))
    .flatMap((part) => targetOf(world, part.userData) ?? [])
    .map((target) => ({ target, before: poseOf(target) }));
}

/** Where a part of the load goes when the target goes from one pose to another. */
export function carriedPose({ position, rotation }: Pose, from: Pose, to: Pose): Pose {
  const turn = to.rotation.clone().multiply(from.rotation.clone().invert());
  return {
    position: position.clone().sub(from.position).applyQuaternion(turn).add(to.position),
    rotation: turn.multiply(rotation),
  };
}

/** How high above `base` a loose thing goes, so that what hangs on it, such as wheels, isn't put into the ground. */
function liftFor({ map }: World, { target, size, load, rotation, before }: StagedMove, base: V): number {
  if (standingOf(target.object?.definition) !== 'free') return 0;
  // A thing that is moved onto itself already stands on its load.
  const isMoved = Math.hypot(base.x - before.position.x, base.z - before.position.z) > MAX_DRIFT_METRES;
  const lifts = load.map((part) => {
    const { position, rotation: turned } = carriedPose(part.before, before, { position: base, rotation });
    const floor = Math.max(isMoved ? base.y : -Infinity, map.heightAt(position.x, position.z));
    return floor + halfHeight(heldSize(part.target), turned) - position.y - halfHeight(size, rotation);
  });
  return Math.max(0, ...lifts);
}

/**
 * Moves the target with its load, which its joints would fling after it. What is in `places` goes there instead. Returns
 * where the load was.
 */
function moveWithLoad(
  world: World,
  target: ConstructionTarget,
  to: Pose,
  places: readonly PlacedTarget[] = [],
): PlacedTarget[] {
  const from = poseOf(target);
  const load = loadOf(world, target);
  applyPose(world, target, to);
  for (const { target: part, before } of load) {
    const place = places.find(({ target: { body } }) => body === part.body);
    applyPose(world, part, place?.before ?? carriedPose(before, from, to));
    if (part.body) stopBody(part.body);
  }
  return load;
}

/** Throws if the move is refused, which leaves it staged. */
export function commitMove(state: ConstructionState): void {
  const { move, tool, world } = state;
  assert(
    move && isEditable(tool, move.target, 'grab'),
    'Selected object is unavailable or permission changed',
  );
  const problem = moveProblem(state);
  assert(!problem, problem);
  const { target, before } = move;
  const { position, rotation } = poseOf(target);
  assert(
    position.distanceTo(before.position) <= MAX_DRIFT_METRES &&
      Math.abs(rotation.dot(before.rotation)) >= MIN_ROTATION_DOT,
    'Object changed since selection; cancel and select it again',
  );
  const places = moveWithLoad(world, target, move);
  state.remember(
    editEntry({
      exists: () => isLive(world, target),
      refusal: () =>
        editRefusalOf(tool, target, 'grab') ??
        (isInVehicle(world, target, before)
          ? { reason: `a vehicle stands where "${target.label}" was`, isLasting: true }
          : undefined),
      revert: () => void moveWithLoad(world, target, before, places),
    }),
  );
  state.move = undefined;
}
