// Walking. The server and client-side prediction run the same code.
import { WALK_PHASE_RATE } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { canStay } from './canStay.ts';
import { hasRoomOn } from './falling.ts';
import { canRise, followCeiling } from './meshes.ts';
import { MIN_MOVE_LENGTH_SQ, moveVector } from './moveVector.ts';
import { pushAside } from './pushAside.ts';
import { slideOffWalls } from './slideOffWalls.ts';
import { regen } from './stamina.ts';
import { LEVEL_EPSILON, stepAside } from './stepAside.ts';
import { substepCount } from './substeps.ts';
import { STEP_TOLERANCE, walkingHeight } from './walkingHeight.ts';
import { isDeep } from './water.ts';

/** Metres. A larger drop starts a fall instead of snapping to the ground. */
const MAX_GROUND_SNAP = 0.4;
/** Metres. A blocked body holds still instead of making way by less. */
const MIN_PUSH = 0.03;

const wanted = new V();
const start = new V();
const move = new V();

/** One simulation step of walking. */
export function moveGround(character: CharacterState, dt: number): void {
  const direction = moveVector(character.input, character.yaw, wanted);
  const pace = direction.lengthSq() > MIN_MOVE_LENGTH_SQ ? character.paceMultiplier : 0;
  if (pace === 0 && character.prone > 0) slideOffWalls(character, dt);
  const count = substepCount(character.walkSpeed * pace * dt, character.radius);
  for (let n = 0; n < count && character.state === 'ground'; n++)
    stride(character, direction, pace, dt / count);
  if (character.state !== 'air') regen(character, dt);
}

/** A move that is short enough to meet all obstacles: ahead, out of their way, and back if the body can't stay there. */
function stride(character: CharacterState, direction: V, pace: number, dt: number): void {
  const { pos } = character;
  start.copy(pos);
  if (pace > 0) {
    const rise = goAhead(character, direction, pace, dt);
    const { x, z } = pos;
    const ground = pushAside(character, start, rise, dt);
    const wasPushed = pos.x !== x || pos.z !== z;
    const feet = isDrop(character, ground) ? pos.y : ground;
    if (canStay(character, wasPushed, feet, start, direction, character.walkSpeed * pace * dt)) {
      settle(character, ground);
      return;
    }
    if (rise > LEVEL_EPSILON && stepAside(character, start, move, rise)) return;
    pos.copy(start);
  }
  // Those who stand still are pushed as well, but the blocked not by moves too small to see.
  const ground = pushAside(character, start, 0, dt);
  // Whoever is lifted to a ceiling falls through what lifts them. Inside the ceiling, they would be pushed to its edge.
  if (ground <= pos.y + LEVEL_EPSILON || hasRoomOn(character, ground)) settle(character, ground);
  if (pace > 0 && pos.distanceToSquared(start) < MIN_PUSH * MIN_PUSH) pos.copy(start);
}

/** Goes ahead unless the ground is too high there, or the ceiling too low. Returns by how much the ground rises. */
function goAhead(character: CharacterState, direction: V, pace: number, dt: number): number {
  const { pos, body } = character;
  const speed = character.walkSpeed * pace;
  move.copy(direction).multiplyScalar(speed * dt);
  const floor = walkingHeight(character, pos.x + move.x, pos.z + move.z);
  const rise = floor - pos.y;
  if (!(rise <= body.stepUp + STEP_TOLERANCE)) return 0;
  if (!followCeiling(character, rise < -body.stepUp ? pos.y : floor, move)) return 0;
  if (rise > LEVEL_EPSILON && !canRise(character, pos.x + move.x, pos.z + move.z, rise)) return 0;
  pos.add(move);
  character.moveVel.copy(direction).multiplyScalar(speed);
  character.moving = true;
  character.walkPhase += dt * WALK_PHASE_RATE * pace;
  return Math.max(0, rise);
}

/** Falls, stands or swims where a move has ended. */
function settle(character: CharacterState, ground: number): void {
  const { pos } = character;
  if (isDrop(character, ground)) {
    character.vel.copy(character.moveVel);
    character.setState('air');
    return;
  }
  pos.y = ground;
  if (isDeep(character)) character.enterWater();
}

/** Whether the ground is too far below the feet to step down. Stairs of meshes are as steep downwards as upwards. */
const isDrop = ({ world, pos, body }: CharacterState, ground: number): boolean =>
  ground + STEP_TOLERANCE <
  pos.y - (world.map.staticMeshes ? Math.max(MAX_GROUND_SNAP, body.stepUp) : MAX_GROUND_SNAP);
