// How a body on stairs gets past the edge of the floor above.
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { canStay, isClear } from './canStay.ts';

/** The part of a push that must lead to the side. The next step ahead would undo one that leads back. */
const MIN_SIDEWAYS = 0.8;
/** Metres. A smaller rise counts as level ground. */
export const LEVEL_EPSILON = 0.005;

const end = new V();
const push = new V();
const aside = new V();

/**
 * Where a move up a step is blocked because the head would meet an edge, and the push out of it is longer than a slide: goes
 * aside on the same step instead, as far as the move is long. Returns false if the way up isn't free beside the edge.
 */
export function stepAside(character: CharacterState, start: V, move: V, rise: number): boolean {
  const { world, pos, bodyHeight, radius, body } = character;
  end.copy(start).add(move);
  end.y += rise;
  world.pushOut(pos.copy(end), bodyHeight, radius, body.stepUp);
  push.subVectors(pos, end).setY(0);
  aside.copy(push).addScaledVector(move, -push.dot(move) / move.lengthSq());
  const length = push.length();
  if (length <= move.length() || length > radius || aside.length() < MIN_SIDEWAYS * length) return false;
  if (!isOnGround(character) || !isClear(character, pos)) return false;
  // For those who climb at an angle, the way straight to the side may lead up to the next step.
  return goAside(character, start, aside, move.length()) || goAside(character, start, push, move.length());
}

function goAside(character: CharacterState, start: V, way: V, distance: number): boolean {
  character.pos.copy(start).addScaledVector(way.normalize(), distance);
  return isOnGround(character) && canStay(character, true, start.y, start, way, distance);
}

const isOnGround = ({ world, pos }: CharacterState): boolean =>
  Math.abs(world.landingHeight(pos.x, pos.z, pos.y) - pos.y) <= LEVEL_EPSILON;
