import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { SPRINT_STICK } from './locomotion.ts';
import type { Person } from './person.ts';

/** Metres: how far the eyes move to the side. */
export const LEAN_REACH = 0.45;
/** Metres above the feet, standing. */
const SHOULDER = 1.1;
/** Metres that the head keeps from a wall, and how far walls are looked for. */
const CLEARANCE = 0.15;
const LOOK = 0.6;
/** A second. */
const RATE = 12;
/** Metres: who wants to stand straight and is this close does. */
const STRAIGHT = 0.001;

const origin = new V();
const side = new V();

export function updateLean(person: Person, dt: number): void {
  const wanted = clamp(person.input.lean || 0, -1, 1) * LEAN_REACH;
  const isStraight = wanted === 0 && Math.abs(person.lean) < STRAIGHT;
  if (isStraight || !canLean(person)) {
    person.lean = 0;
    return;
  }
  const limit = roomToLean(person, Math.sign(wanted || person.lean));
  const lean = person.lean + (wanted - person.lean) * Math.min(1, RATE * dt);
  person.lean = clamp(lean, -limit, limit);
}

function canLean({ capabilities, alive, state, prone, crouching, input }: Person): boolean {
  const runs = !crouching && input.sprint && input.moveY > SPRINT_STICK;
  return capabilities.lean && alive && state === 'ground' && prone === 0 && !runs;
}

/** Metres to the left (−1) or right (1) that shoulder and head have before a wall. */
function roomToLean(person: Person, direction: number): number {
  const { pos, yaw, world } = person;
  side.set(Math.cos(yaw) * direction, 0, -Math.sin(yaw) * direction);
  let room = LEAN_REACH;
  for (const height of [SHOULDER - person.stanceDrop, person.eyeHeight]) {
    const hit = world.rayStatic(origin.copy(pos).setY(pos.y + height), side, LOOK);
    if (hit) room = Math.min(room, Math.max(0, hit.t - CLEARANCE));
  }
  return room;
}
