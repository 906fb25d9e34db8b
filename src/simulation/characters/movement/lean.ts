import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { SPRINT_INPUT_THRESHOLD } from './locomotion.ts';

/** Maximum sideways eye offset, in metres. */
const LEAN_REACH = 0.45;
/** Metres above the feet when standing. */
const SHOULDER_HEIGHT = 1.1;
/** Metres: the minimum distance from the head to a wall, and the length of the wall probe. */
const WALL_CLEARANCE = 0.15;
const WALL_PROBE_LENGTH = 0.6;
const LEAN_RATE_PER_SECOND = 12;
/** Metres. Without lean input, a smaller lean snaps to zero. */
const LEAN_EPSILON = 0.001;

const origin = new V();
const side = new V();

export function updateLean(character: CharacterState, dt: number): void {
  const wanted = clamp(character.input.lean || 0, -1, 1) * LEAN_REACH;
  const isStraight = wanted === 0 && Math.abs(character.lean) < LEAN_EPSILON;
  if (isStraight || !canLean(character)) {
    character.lean = 0;
    return;
  }
  const limit = roomToLean(character, Math.sign(wanted || character.lean));
  const lean = character.lean + (wanted - character.lean) * Math.min(1, LEAN_RATE_PER_SECOND * dt);
  character.lean = clamp(lean, -limit, limit);
}

function canLean({ capabilities, alive, state, prone, crouching, input }: CharacterState): boolean {
  const runs = !crouching && input.sprint && input.moveY > SPRINT_INPUT_THRESHOLD;
  return capabilities.lean && alive && state === 'ground' && prone === 0 && !runs;
}

/** How far shoulder and head can lean left (−1) or right (1) before hitting a wall, in metres. */
function roomToLean(character: CharacterState, direction: number): number {
  const { pos, yaw, world } = character;
  side.set(Math.cos(yaw) * direction, 0, -Math.sin(yaw) * direction);
  let room = LEAN_REACH;
  for (const height of [SHOULDER_HEIGHT - character.stanceDrop, character.eyeHeight]) {
    const hit = world.rayStatic(origin.copy(pos).setY(pos.y + height), side, WALL_PROBE_LENGTH);
    if (hit) room = Math.min(room, Math.max(0, hit.t - WALL_CLEARANCE));
  }
  return room;
}
