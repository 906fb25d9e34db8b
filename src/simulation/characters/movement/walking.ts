// Walking. The server and client-side prediction run the same code.
import { CHARACTER, WALK_PHASE_RATE } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { StaticMeshes } from '../../map/staticMeshes.ts';
import type { CharacterState } from '../characterState.ts';
import { settle, supportUnder } from './meshGround.ts';
import { followCeiling } from './meshSpace.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { isFar, pushLimit } from './pushLimit.ts';
import { canStay, touchesMesh } from './slide.ts';
import { regen } from './stamina.ts';
import { substepCount } from './substeps.ts';
import { isCovered, waterDepth } from './water.ts';

/** Metres. A larger drop starts a fall instead of snapping to the ground. */
const MAX_GROUND_SNAP = 0.4;
/** Metres. A smaller rise counts as level ground. */
const LEVEL_EPSILON = 0.005;
/** Metres. A blocked body holds still instead of making way by less. */
const MIN_PUSH = 0.03;

const direction = new V();
const move = new V();
const start = new V();
const before = new V();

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
  const rise = pace > 0 ? walk(character, pace, dt, meshes) : 0;

  const height = character.bodyHeight + (meshes ? 0 : rise);
  const support = meshes ? supportUnder(character, meshes, feet) : 0;
  if (meshes) pos.y = Math.max(pos.y, Math.min(pos.y + step, support));

  before.copy(pos);
  world.pushOut(pos, height, radius, step, pushLimit(start, before, dt));
  if (isFar(before, pos, radius)) {
    world.pushOut(pos.copy(start), height, radius, step, pushLimit(start, before, dt));
    if (isFar(start, pos, radius)) stopUnderOverhang(character, height);
  }
  const ground = meshes
    ? settle(character, meshes, wasPushed(pos) ? supportUnder(character, meshes, feet) : support, feet)
    : world.landingHeight(pos.x, pos.z, pos.y);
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
  if (!(waterDepth(character) > CHARACTER.swimDepth)) return;
  if (!isCovered(character)) character.enterWater();
  // While a wave passes, those who can't swim there may still leave.
  else if (ground < start.y) pos.copy(start);
}

/**
 * Where the ground rises under a wide overhang, the body suddenly overlaps it and would be pushed out to a distant
 * edge. Instead, allow moves that gain no height and block the rest.
 */
function stopUnderOverhang({ world, pos, radius }: CharacterState, height: number): void {
  const shoulders = Math.max(height - CHARACTER.crouchDrop, height / 2);
  world.pushOut(pos.copy(before), shoulders, radius);
  if (world.landingHeight(pos.x, pos.z, pos.y) > pos.y) world.pushOut(pos.copy(start), shoulders, radius);
}

/** Undoes a move. The body still makes way for what pushes it where it stood, except by moves too small to see. */
function stand(character: CharacterState, dt: number): void {
  const { pos } = character;
  pos.copy(start);
  stride(character, 0, dt);
  if (pos.distanceToSquared(start) < MIN_PUSH * MIN_PUSH) pos.copy(start);
}

const wasPushed = (pos: V): boolean => pos.x !== before.x || pos.z !== before.z;

/** Moves horizontally, unless the ground is too high or the move is blocked. Returns by how much the ground rises. */
function walk(character: CharacterState, pace: number, dt: number, meshes: StaticMeshes | undefined): number {
  const { world, pos } = character;
  const step = character.body.stepUp;
  const speed = character.walkSpeed * pace;
  move.copy(direction).multiplyScalar(speed * dt);
  const floor = world.landingHeight(pos.x + move.x, pos.z + move.z, pos.y);
  const rise = floor - pos.y;
  if (!(rise <= step)) return 0;
  if (meshes && !followCeiling(character, meshes, rise < -step ? pos.y : floor, move)) return 0;
  if (meshes && rise > LEVEL_EPSILON) {
    const height = character.bodyHeight + rise;
    if (!meshes.headroom(pos.x + move.x, pos.z + move.z, pos.y, height, 0, step + rise)) return 0;
  }
  pos.add(move);
  character.moveVel.copy(direction).multiplyScalar(speed);
  character.moving = true;
  character.walkPhase += dt * WALK_PHASE_RATE * pace;
  return Math.max(0, rise);
}
