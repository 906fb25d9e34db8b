import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { isUnderLower, touchesWall } from './meshes.ts';
import { isFar } from './pushLimit.ts';

/** Metres. A body that moves by less counts as still. */
const MIN_MOVE = 0.001;
/** Metres. A body that overlaps an obstacle by less is clear of it. */
const MIN_OVERLAP = 0.003;

const end = new V();
const pushed = new V();

/**
 * Whether a body that wanted to walk a distance from `start` may stay where it is, with its feet at height `y`: clear of
 * obstacles, and without swinging to and fro. One that was caught between them moves on in any case, so that it gets out.
 */
export function canStay(
  character: CharacterState,
  wasPushed: boolean,
  y: number,
  start: V,
  direction: V,
  distance: number,
): boolean {
  const { pos } = character;
  if (!wasPushed && !touchesWall(character, pos, MIN_OVERLAP)) return true;
  end.set(pos.x, y, pos.z);
  const isFree =
    isSlide(start, end, direction, distance) &&
    isClear(character, end) &&
    !isUnderLower(character, end, start);
  return isFree || isCaught(character, start);
}

/** Whether a move gains ground in the wanted direction, as every slide along an obstacle does. */
function isSlide(from: V, to: V, direction: V, distance: number): boolean {
  const x = to.x - from.x;
  const z = to.z - from.z;
  const ahead = x * direction.x + z * direction.z;
  return x * x + z * z <= 2 * Math.max(distance, ahead) * ahead + MIN_MOVE * MIN_MOVE;
}

export function isClear(character: CharacterState, feet: V): boolean {
  const { world, bodyHeight, radius, body } = character;
  world.pushOut(pushed.copy(feet), bodyHeight, radius, body.stepUp);
  return !isFar(feet, pushed, MIN_OVERLAP) && !touchesWall(character, feet, MIN_OVERLAP);
}

/** Whether a body overlaps something. At its full width, two obstacles may push it back to where it was. */
function isCaught(character: CharacterState, feet: V): boolean {
  const { world, bodyHeight, radius, body } = character;
  world.pushOut(pushed.copy(feet), bodyHeight, radius - MIN_OVERLAP, body.stepUp);
  return isFar(feet, pushed, MIN_MOVE) || touchesWall(character, feet, MIN_OVERLAP);
}
