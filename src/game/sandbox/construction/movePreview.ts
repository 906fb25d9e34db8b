// Moves a target that isn't dynamic: a preview follows the crosshair until a click commits it.
import { assert } from '#core/checks.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { waterSurface } from '#simulation/map/waterSurface.ts';
import { axesOf, cornersOf } from '#simulation/objects/physics/uprightBoxes.ts';
import { standingOf } from '../tools/buildingPieces.ts';
import { movedSpot } from '../tools/placement.ts';
import type { ConstructionState, StagedMove } from './constructionState.ts';
import { editEntry } from './history.ts';
import { carriedPose, loadOf, moveWithLoad } from './moveLoad.ts';
import { moveProblem, returnRefusal } from './moveProblem.ts';
import { buildTargetInfo, editRefusalOf, isAllowed, isEditable } from './permission.ts';
import {
  type ConstructionTarget,
  halfHeight,
  heldSize,
  isAlwaysFixed,
  isLive,
  leanOf,
  poseOf,
  previewSize,
  straighten,
} from './target.ts';

const UP = new V(0, 1, 0);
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
  // Fixed objects are only solid while they are upright.
  if (isAlwaysFixed(target) && leanOf(rotation) < MAX_UNMEANT_TILT) straighten(rotation);
  move.lift = liftFor(world, move, base);
  position.copy(base).y += halfHeight(size, rotation) + move.lift;
}

function isTiltedByHand({ turned, before }: StagedMove): boolean {
  const turn = turned.clone().multiply(before.rotation.clone().invert());
  return UP.clone().applyQuaternion(turn).angleTo(UP) > MAX_UNMEANT_TILT;
}

/** How high above `base` a loose thing goes, so that neither its ends nor what hangs on it are put into the ground. */
function liftFor({ map }: World, { target, size, load, rotation, before }: StagedMove, base: V): number {
  if (standingOf(target.object?.definition) !== 'free') return 0;
  // A thing that is moved onto itself already stands on its load.
  const isMoved = flatDistance(base, before.position) > MAX_DRIFT_METRES;
  const lifts = load.map((part) => {
    const { position, rotation: turned } = carriedPose(part.before, before, { position: base, rotation });
    const floor = Math.max(isMoved ? base.y : -Infinity, map.heightAt(position.x, position.z));
    return floor + halfHeight(heldSize(part.target), turned) - position.y - halfHeight(size, rotation);
  });
  // What lies flat on a slope leans, too.
  const corners = leanOf(rotation) > MAX_UNMEANT_TILT ? cornersOf(size, axesOf(rotation)) : [];
  const depths = corners.map(
    ({ x, y, z }) => map.heightAt(base.x + x, base.z + z) - base.y - halfHeight(size, rotation) - y,
  );
  return Math.max(0, ...lifts, ...depths);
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
      refusal: () => editRefusalOf(tool, target, 'grab') ?? returnRefusal(world, target, before),
      revert: () => void moveWithLoad(world, target, before, places),
    }),
  );
  state.move = undefined;
}
