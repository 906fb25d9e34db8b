// Jumping and falling. The server and client-side prediction run the same code.
import { CHARACTER } from '#content/stock/character.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { crossesWall, followCeiling, pushOutOfMeshes } from './meshes.ts';
import { moveVector } from './moveVector.ts';
import { isFar, pushLimit } from './pushLimit.ts';
import { substepCount } from './substeps.ts';
import { STEP_TOLERANCE } from './walkingHeight.ts';
import { isDeep, waterDepth } from './water.ts';

/** Jumps are as high at every frame rate as in steps of this length, in seconds. */
const JUMP_STEP = 1 / 60;
/** Metres below the surface at which a falling character splashes into the water. */
const SPLASH_DEPTH = 0.15;
/** Metres below that depth down to which a deck still catches a falling character, when its boat dips into a wave. */
const SUNKEN_DECK_DEPTH = 0.5;

const direction = new V();
const move = new V();
const start = new V();
const before = new V();
const foot = new V();

/** One step of a jump or a fall. */
export function moveAir(character: CharacterState, dt: number): void {
  const { vel, radius } = character;
  moveVector(character.input, character.yaw, direction);
  vel.addScaledVector(direction, CHARACTER.airControl * dt);
  vel.y -= PHYSICS.gravity * dt;
  const count = substepCount(Math.sqrt(vel.x * vel.x + vel.z * vel.z) * dt, radius);
  const rise = (vel.y + (PHYSICS.gravity * (dt - JUMP_STEP)) / 2) * dt;
  for (let n = 0; n < count && character.state === 'air'; n++) fly(character, dt / count, rise / count);
}

/** Ends as soon as something carries the body: a deck, the ground, or the water. */
function fly(character: CharacterState, dt: number, rise: number): void {
  const { pos, vel, body, bodyHeight } = character;
  // Obstacles within step height of the feet don't block a jump.
  const reach = Math.min(body.stepUp, CHARACTER.stepUp, bodyHeight / 2);
  start.copy(pos);
  move.set(vel.x * dt, 0, vel.z * dt);
  if (followCeiling(character, pos.y, move)) pos.add(move);
  pos.y += rise;
  if (crossesWall(character, start, pos, reach)) undoMove(character, start);
  if (vel.y > 0) bumpHead(character, start, reach);

  if (vel.y < 0 && boardAt(character, pos)) return;
  if (land(character, start, reach, dt)) return;
  const wasPushed = pushOff(character, start, reach, dt);
  // A floor may end before the wall that stopped the move.
  if (wasPushed && fellThroughFloor(character, start, reach) && land(character, start, reach, dt)) return;
  meetWater(character, start);
}

const undoMove = ({ pos }: CharacterState, { x, z }: V): V => pos.set(x, pos.y, z);

/** Boards the boat on whose deck a body falls that has its feet at the point. */
function boardAt(character: CharacterState, feet: V): boolean {
  const landing = character.world.findLanding(feet);
  return !!landing && character.board(landing.boat, landing.spot);
}

/** Obstacles push the body off, or undo the move if they would push it far. Returns whether it is elsewhere now. */
function pushOff(character: CharacterState, start: V, reach: number, dt: number): boolean {
  const { world, pos, radius, bodyHeight } = character;
  before.copy(pos);
  const limit = pushLimit(start, before, dt);
  world.pushOutOfVehicles(pos, limit);
  pushOutOfMeshes(character, reach, limit);
  world.pushCircle(pos, radius, pos.y + reach, pos.y + bodyHeight, limit);
  if (isFar(before, pos, radius)) undoMove(character, start);
  return pos.x !== before.x || pos.z !== before.z;
}

function meetWater(character: CharacterState, start: V): void {
  const { world, pos, vel } = character;
  const splashHeight = world.waveHeight(pos.x, pos.z) - SPLASH_DEPTH;
  // A jump may start below the waves: from a boat's deck, or while wading.
  if (vel.y > 0 || pos.y >= splashHeight) return;
  if (boardAt(character, foot.copy(pos).setY(pos.y - SUNKEN_DECK_DEPTH))) return;
  if (waterDepth(character) >= CHARACTER.standDepth) character.enterWater();
  else if (start.y >= splashHeight) character.splash();
}

/**
 * Keeps the feet above the ground, and raises those that jumped into the side of something low until they stand on it.
 * Returns whether the character has landed.
 */
function land(character: CharacterState, start: V, reach: number, dt: number): boolean {
  const { world, pos, vel, radius, body } = character;
  let floor = floorBelow(character, start, reach);
  if (floor > start.y && !canStandOn(character, floor)) {
    undoMove(character, start);
    floor = world.landingHeight(pos.x, pos.z, start.y, 0);
  }
  if (pos.y > floor) return false;
  const highest = Math.max(start.y + body.jumpSpeed * dt, world.map.heightAt(pos.x, pos.z));
  pos.y = Math.max(pos.y, Math.min(floor, highest));
  if (vel.y > 0) return false;
  if (pos.y < floor) {
    vel.y = 0;
    return false;
  }
  if (isDeep(character)) {
    character.enterWater();
  } else {
    character.setState('ground');
    before.copy(pos);
    world.pushOut(pos, character.bodyHeight, radius, undefined, pushLimit(start, before, dt));
    if (isFar(before, pos, radius)) undoMove(character, start);
  }
  return true;
}

/** The highest surface between the old and the new height, however long the step, or within reach of the feet. */
const floorBelow = ({ world, pos }: CharacterState, start: V, reach: number): number =>
  world.landingHeight(pos.x, pos.z, Math.max(pos.y, start.y - reach), reach);

/** Whether the step has taken the feet from a floor, or from above it, to below it. */
function fellThroughFloor(character: CharacterState, start: V, reach: number): boolean {
  const floor = floorBelow(character, start, reach);
  return floor >= character.pos.y && floor <= start.y;
}

/** Whether the body can step onto a floor that is higher than its feet. */
export const canStandOn = (character: CharacterState, floor: number): boolean =>
  floor <= character.pos.y + CHARACTER.stepUp + STEP_TOLERANCE && hasRoomOn(character, floor);

export function hasRoomOn({ world, pos, bodyHeight }: CharacterState, floor: number): boolean {
  headProbe.pos.copy(pos).setY(floor);
  return world.canOccupyHeight(headProbe, bodyHeight);
}

/** A narrow probe at the top of the head, so that ledges to the side don't count as ceilings. */
const headProbe = { pos: new V(), radius: 0.1 };

/** Stops upward movement at a ceiling, which is more than `reach` metres above the feet. */
function bumpHead({ world, pos, vel, bodyHeight }: CharacterState, start: V, reach: number): void {
  headProbe.pos.copy(pos).y += reach;
  if (world.canOccupyHeight(headProbe, bodyHeight - reach)) return;
  pos.y = start.y;
  vel.y = 0;
}
