import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { Posture } from '../posture.ts';

/** Metres from the seat up to the hip joints; below, their height when standing. */
export const HIPS_ABOVE_SEAT = 0.105;
const PELVIS = 0.98;

/** Metres from a boat's seat down to the model's origin. */
export const BELOW_SEAT = 0.73;
/** Metres from a sitting character's feet back to the seat, and the seat's height. */
const BENCH = { back: 0.32, height: 0.43 };

/** Metres from a vehicle's seat down to its floor. */
const VEHICLE_SEAT_HEIGHT = 0.15;

/** The height of the deck or the vehicle's floor above a seated model's origin, in metres. */
export function seatFloor({ state, seat, boat }: Pick<CharacterState, 'state' | 'seat' | 'boat'>): number {
  if (state === 'vehicle') return BELOW_SEAT - VEHICLE_SEAT_HEIGHT;
  const height = seat?.pos.y ?? 0;
  return BELOW_SEAT - height + (boat?.type.deckY ?? height);
}

/** Sitting; `seat` and `floor` are heights in metres above the figure's origin. */
export function sitting(posture: Posture, seat: number, floor: number): void {
  posture.y = seat + HIPS_ABOVE_SEAT - PELVIS;
  posture.pitch = -0.12;
  posture.bend = 0.12;
  posture.nod = 0.02;
  posture.left.footX = 0.13;
  posture.right.footX = -0.13;
  posture.left.footY = posture.right.footY = floor;
  posture.left.footZ = 0.47;
  posture.right.footZ = 0.42;
  posture.knees = 0.12;
  posture.left.lift = posture.right.lift = 0.3;
  posture.left.spread = posture.right.spread = 0.14;
  posture.left.inward = posture.right.inward = 0.3;
  posture.left.elbow = posture.right.elbow = 0.98;
}

/** Sits down behind the spot where the character stands; the feet keep their height. */
export function onBench(posture: Posture): void {
  const { left, right } = posture;
  const leftY = left.footY;
  const rightY = right.footY;
  sitting(posture, BENCH.height, 0);
  posture.z = -BENCH.back;
  left.footZ -= BENCH.back;
  right.footZ -= BENCH.back;
  left.footY = leftY;
  right.footY = rightY;
}

/** At the oars, which the hands hold; `reach` is −1 to 1, towards the bow. */
export function atOars(posture: Posture, reach: number): void {
  posture.pitch = 0.02 + 0.1 * reach;
  posture.bend = 0.12 + 0.14 * reach;
  posture.nod = -0.06 - 0.12 * reach;
  posture.left.ikWeight = posture.right.ikWeight = 1;
  posture.left.fist = posture.right.fist = 1.5;
}

/** Standing in a hatch at a machine gun, with the hips where they are when sitting there. */
export function inHatch(posture: Posture): void {
  const { left, right } = posture;
  posture.y = left.footY = right.footY = BELOW_SEAT + HIPS_ABOVE_SEAT - PELVIS;
  left.lift = right.lift = 0.75;
  left.elbow = right.elbow = 0.85;
  left.inward = right.inward = 0.4;
  left.fist = right.fist = 1.5;
}

/** Holding the sides of a steering wheel in front of the chest. */
export function atWheel({ left, right }: Posture): void {
  left.lift = right.lift = 1.15;
  left.inward = right.inward = 0;
  left.spread = right.spread = 0;
  left.elbow = right.elbow = 0.05;
  left.wrist = right.wrist = -0.35;
  left.fist = right.fist = 1.5;
}

/** Rowing without oars that can be held: one stroke about every 1.5 seconds. */
export function rowing(posture: Posture, time: number): void {
  const pull = Math.sin(time * 4);
  posture.pitch = 0.06 - 0.14 * pull;
  posture.bend = 0.16 - 0.2 * pull;
  posture.nod = -0.1 + 0.2 * pull;
  posture.left.lift = posture.right.lift = 0.72 - 0.5 * pull;
  posture.left.elbow = posture.right.elbow = 1.05 + 0.75 * pull;
  posture.left.spread = posture.right.spread = 0.2 + 0.12 * pull;
  posture.left.fist = posture.right.fist = 1.5;
}
