// Locomotion on foot: sprint stamina, walking and falling. The server and client-side prediction run the same code.
import { CHARACTER, WALK_PHASE_RATE } from '#content/stock/character.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { StaticMeshes } from '../../map/staticMeshes.ts';
import type { CharacterState } from '../characterState.ts';
import type { PushLimit } from '../characterWorld.ts';
import { settle, supportUnder } from './meshGround.ts';
import { crossesWall, followCeiling } from './meshSpace.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { canStay, touchesMesh } from './slide.ts';
import { regen, staminaPolicy } from './stamina.ts';
import type { StaminaPolicy } from './staminaPolicy.ts';
import { substepCount } from './substeps.ts';
import { waterDepth } from './water.ts';

/** Sprinting needs more forward input than this. */
export const SPRINT_INPUT_THRESHOLD = 0.3;
/** Default rate per second of the aim-down-sights blend. */
const AIM_SPEED = 12;
/** Metres. A larger drop starts a fall instead of snapping to the ground. */
const MAX_GROUND_SNAP = 0.4;
/** Metres. A smaller rise counts as level ground. */
const LEVEL_EPSILON = 0.005;
/** m/s at which a body slides off something taller that it came down beside. */
const SLIDE_SPEED = 3;
/** Jumps are as high at every frame rate as in steps of this length, in seconds. */
const JUMP_STEP = 1 / 60;
/** Metres below the surface at which a falling character splashes into the water. */
const SPLASH_DEPTH = 0.15;
/** Metres below that depth down to which a deck still catches a falling character, when its boat dips into a wave. */
const SUNKEN_DECK_DEPTH = 0.5;
/** Metres. A blocked body holds still instead of making way by less. */
const MIN_PUSH = 0.03;

const direction = new V();
const move = new V();
const start = new V();
const before = new V();
const foot = new V();
const limit = { from: start, distance: 0 };

/** Updates the sprint state, its stamina drain and the aim blend. */
export function prepareLocomotion(character: CharacterState, dt: number): void {
  const policy = staminaPolicy(character);
  character.exhausted = policy.enabled && isExhausted(character, policy);
  character.sprinting = canSprint(character);
  if (character.sprinting && policy.enabled) {
    character.stamina = Math.max(0, character.stamina - policy.sprint.drain * dt);
    character.staminaIdle = 0;
  } else if (character.state === 'air' && !policy.jump.airRest) {
    character.staminaIdle = 0;
  } else {
    character.staminaIdle += dt;
  }
  const { def } = character.item;
  const speed = (def.kind === 'gun' && def.aimSpeed) || AIM_SPEED;
  character.aimT += ((character.aiming ? 1 : 0) - character.aimT) * Math.min(1, dt * speed);
}

function isExhausted({ stamina, exhausted }: CharacterState, { sprint }: StaminaPolicy): boolean {
  const hasRecovered = stamina >= sprint.recoverAt && (stamina > 0 || sprint.drain === 0);
  return (exhausted || stamina <= 0) && !hasRecovered;
}

function canSprint({ input, state, crouching, prone, exhausted, roleDef }: CharacterState): boolean {
  return (
    input.sprint &&
    input.moveY > SPRINT_INPUT_THRESHOLD &&
    !(crouching || input.crouch || prone > 0 || input.prone || input.aim) &&
    !exhausted &&
    !roleDef?.noSprint &&
    (state === 'ground' || state === 'deck' || state === 'swim')
  );
}

/** One simulation step of walking. */
export function moveGround(character: CharacterState, dt: number): void {
  moveVector(character.input, character.yaw, direction);
  const pace = direction.lengthSq() > MIN_MOVE_LENGTH_SQ ? character.paceMultiplier : 0;
  const count = substepCount(character.walkSpeed * pace * dt, character.radius);
  for (let n = 0; n < count && character.state === 'ground'; n++) stride(character, pace, dt / count);
  if (character.state !== 'air') regen(character, dt);
}

function stride(character: CharacterState, pace: number, dt: number): void {
  const { world, pos, radius } = character;
  const step = character.body.stepUp;
  const meshes = world.map.staticMeshes;
  const feet = pos.y;
  start.copy(pos);
  if (pace > 0) walk(character, pace, dt, meshes);

  const height = character.bodyHeight;
  const support = meshes ? supportUnder(character, meshes, feet) : 0;
  if (meshes) pos.y = Math.max(pos.y, Math.min(pos.y + step, support));

  before.copy(pos);
  world.pushOut(pos, height, radius, step, pushLimit(dt));
  if (isFar(before, pos, radius)) {
    world.pushOut(pos.copy(start), height, radius, step, pushLimit(dt));
    if (isFar(start, pos, radius)) stopUnderOverhang(character, height);
  }
  const ground = meshes
    ? settle(character, meshes, wasPushed(pos) ? supportUnder(character, meshes, feet) : support, feet)
    : world.groundHeight(pos.x, pos.z, pos.y);
  const isFalling = ground < pos.y - (meshes ? Math.max(MAX_GROUND_SNAP, step) : MAX_GROUND_SNAP);
  if (
    pace > 0 &&
    (wasPushed(pos) || touchesMesh(character, pos)) &&
    !canStay(character, isFalling ? pos.y : ground, start, direction, character.walkSpeed * pace * dt)
  ) {
    stand(character, dt);
    return;
  }
  if (isFalling) {
    character.vel.copy(character.moveVel);
    character.setState('air');
    return;
  }
  pos.y = ground;
  if (waterDepth(character) > CHARACTER.swimDepth) character.enterWater();
}

/**
 * Where the ground rises under a wide overhang, the body suddenly overlaps it and would be pushed out to a distant
 * edge. Instead, allow moves that gain no height and block the rest.
 */
function stopUnderOverhang({ world, pos, radius }: CharacterState, height: number): void {
  const shoulders = Math.max(height - CHARACTER.crouchDrop, height / 2);
  world.pushOut(pos.copy(before), shoulders, radius);
  if (world.groundHeight(pos.x, pos.z, pos.y) > pos.y) world.pushOut(pos.copy(start), shoulders, radius);
}

/** Undoes a move. The body still makes way for what pushes it where it stood, except by moves too small to see. */
function stand(character: CharacterState, dt: number): void {
  const { pos } = character;
  pos.copy(start);
  stride(character, 0, dt);
  if (pos.distanceToSquared(start) < MIN_PUSH * MIN_PUSH) pos.copy(start);
}

const wasPushed = (pos: V): boolean => pos.x !== before.x || pos.z !== before.z;

const isFar = (from: V, to: V, distance: number): boolean =>
  (to.x - from.x) ** 2 + (to.z - from.z) ** 2 > distance * distance;

/** Walls may undo a move from `start` to `before`, and let a body that overlapped them slide out. */
function pushLimit(dt: number): PushLimit {
  const dx = before.x - start.x;
  const dz = before.z - start.z;
  limit.distance = Math.sqrt(dx * dx + dz * dz) + SLIDE_SPEED * dt;
  return limit;
}

/** Moves horizontally, unless the ground is too high or the move is blocked. */
function walk(character: CharacterState, pace: number, dt: number, meshes: StaticMeshes | undefined): void {
  const { world, pos } = character;
  const step = character.body.stepUp;
  const speed = character.walkSpeed * pace;
  move.copy(direction).multiplyScalar(speed * dt);
  const floor = world.groundHeight(pos.x + move.x, pos.z + move.z, pos.y);
  const rise = floor - pos.y;
  if (!(rise <= step)) return;
  if (meshes && !followCeiling(character, meshes, rise < -step ? pos.y : floor, move)) return;
  if (meshes && rise > LEVEL_EPSILON) {
    const height = character.bodyHeight + rise;
    if (!meshes.headroom(pos.x + move.x, pos.z + move.z, pos.y, height, 0, step + rise)) return;
  }
  pos.add(move);
  character.moveVel.copy(direction).multiplyScalar(speed);
  character.moving = true;
  character.walkPhase += dt * WALK_PHASE_RATE * pace;
}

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

function fly(character: CharacterState, dt: number, rise: number): void {
  const { world, pos, vel, radius } = character;
  const height = character.bodyHeight;
  const meshes = world.map.staticMeshes;
  // Obstacles within step height of the feet don't block a jump.
  const reach = Math.min(character.body.stepUp, height / 2);
  start.copy(pos);
  move.set(vel.x * dt, 0, vel.z * dt);
  if (!meshes || followCeiling(character, meshes, pos.y, move)) pos.add(move);
  pos.y += rise;
  if (meshes && crossesWall(meshes, start, pos, reach)) pos.set(start.x, pos.y, start.z);
  if (vel.y > 0) bumpHead(character, reach);

  if (vel.y < 0) {
    const landing = world.findLanding(pos);
    if (landing && character.board(landing.boat, landing.spot)) return;
  }
  if (land(character, reach, dt)) return;

  before.copy(pos);
  meshes?.pushOut(pos, height, radius, reach);
  world.pushCircle(pos, radius, pos.y + reach, pos.y + height, pushLimit(dt));
  if (isFar(before, pos, radius)) pos.set(start.x, pos.y, start.z);
  const splashHeight = world.waveHeight(pos.x, pos.z) - SPLASH_DEPTH;
  // A jump may start below the waves: from a boat's deck, or while wading.
  if (vel.y > 0 || pos.y >= splashHeight) return;
  const deck = world.findLanding(foot.copy(pos).setY(pos.y - SUNKEN_DECK_DEPTH));
  if (deck && character.board(deck.boat, deck.spot)) return;
  if (waterDepth(character) >= CHARACTER.standDepth) character.enterWater();
  else if (start.y >= splashHeight) character.splash();
}

/**
 * Keeps the feet above the ground, and raises those that jumped into the side of something low until they stand on it.
 * Returns whether the character has landed.
 */
function land(character: CharacterState, reach: number, dt: number): boolean {
  const { world, pos, vel, radius, body } = character;
  let floor = floorBelow(character, reach);
  if (floor > start.y && !canStandOn(character, floor)) {
    pos.set(start.x, pos.y, start.z);
    floor = floorBelow(character, reach);
  }
  if (pos.y > floor) return false;
  const highest = Math.max(start.y + body.jumpSpeed * dt, world.map.heightAt(pos.x, pos.z));
  pos.y = Math.max(pos.y, Math.min(floor, highest));
  if (vel.y > 0) return false;
  if (pos.y < floor) {
    vel.y = 0;
    return false;
  }
  if (waterDepth(character) > CHARACTER.swimDepth) {
    character.enterWater();
  } else {
    character.setState('ground');
    before.copy(pos);
    world.pushOut(pos, character.bodyHeight, radius, undefined, pushLimit(dt));
    if (isFar(before, pos, radius)) pos.set(start.x, pos.y, start.z);
  }
  return true;
}

/** The highest surface between the old and the new height, however long the step, or within reach of the feet. */
const floorBelow = ({ world, pos }: CharacterState, reach: number): number =>
  world.groundHeight(pos.x, pos.z, Math.max(pos.y, start.y - reach), reach);

/** Whether a jump can end on a floor that is higher than the feet. */
function canStandOn({ world, pos, bodyHeight }: CharacterState, floor: number): boolean {
  if (floor > pos.y + CHARACTER.stepUp) return false;
  headProbe.pos.copy(pos).setY(floor);
  return world.canOccupyHeight(headProbe, bodyHeight);
}

/** A narrow probe at the top of the head, so that ledges to the side don't count as ceilings. */
const headProbe = { pos: new V(), radius: 0.1 };

/** Stops upward movement at a ceiling, which is more than `reach` metres above the feet. */
function bumpHead({ world, pos, vel, bodyHeight }: CharacterState, reach: number): void {
  headProbe.pos.copy(pos).y += reach;
  if (world.canOccupyHeight(headProbe, bodyHeight - reach)) return;
  pos.y = start.y;
  vel.y = 0;
}
