import { wrapAngle, yawFromDir } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { RouteOptions } from '../actions/actionController.ts';
import { avoidVehicles } from '../navigator/avoidVehicles.ts';
import type { AiState } from './aiState.ts';
import { isLevel, yieldOnStairs } from './makeWay.ts';

const MIN_SPRINT_STAMINA = 35;
const PROBE_METRES = 1.1;
/** How far ahead an NPC off the navigation grid looks for an edge. */
const EDGE_METRES = 0.6;
/** A reversed strafe stays reversed this long; one step back would clear the probe, and the NPC would vibrate. */
const TURN_BACK_SECONDS = 2;
const SAME_DIRECTION_SQ = 1e-8;

const eye = new V();
const motion = new V();

/** Looks at a world point. Aboard, the yaw is relative to the boat. */
export function face(c: Character, { x, y, z }: Vector3Like): void {
  c.eyeWorld(eye);
  c.yaw = wrapAngle(yawFromDir(x - eye.x, z - eye.z) - (c.aboard ? (c.boat?.heading ?? 0) : 0));
  c.pitch = Math.atan2(y - eye.y, Math.hypot(x - eye.x, z - eye.z));
}

/** Follows a route to a point; in a vehicle, sets its destination. Returns whether the NPC moves in this step. */
export function moveToward(ai: AiState, x: number, z: number, options: RouteOptions = {}): boolean {
  const { c, navi } = ai;
  if (c.inVehicle) {
    ai.vehicleGoal = { x, y: options.y ?? c.pos.y, z };
    return true;
  }
  navi.goTo(x, z, options);
  const waypoint = navi.steer(ai.dt);
  if (!waypoint) return false;
  if (yieldOnStairs(ai)) return true;
  const next = avoidVehicles(ai.world.vehicles, navi.navGrid, c.pos, waypoint);
  ai.followingPath = true;
  c.yaw = yawFromDir(next.x - c.pos.x, next.z - c.pos.z);
  c.input.moveY = options.speed ?? 1;
  c.input.sprint = options.sprint === true && c.stamina > MIN_SPRINT_STAMINA;
  c.moveVector(c.yaw, ai.pathDirection);
  return true;
}

/** Reverses or cancels strafing and backing that would lead into a wall. Motion along a route is already tested. */
export function keepClear(ai: AiState): void {
  const { c, world, blockedStrafe } = ai;
  const { input, pos } = c;
  if (input.moveX === 0 && input.moveY === 0) return;
  if (ai.followingPath) {
    if (input.moveX === 0 && input.moveY >= 0) return;
    if (c.moveVector(c.yaw, motion).distanceToSquared(ai.pathDirection) < SAME_DIRECTION_SQ) return;
  }
  const side = Math.sign(input.moveX);
  const isTurnedBack = world.time < blockedStrafe.until;
  if (!(isTurnedBack && side === blockedStrafe.side) && isWayClear(ai)) return;
  if (side !== 0) {
    if (!isTurnedBack) avoidStrafing(ai, side);
    input.moveX = -input.moveX;
    if (side === blockedStrafe.side && isWayClear(ai)) {
      ai.side = -side;
      return;
    }
    input.moveX = 0;
    if (input.moveY === 0 || isWayClear(ai)) return;
  }
  // Off the grid, as on what players have built, every probe fails. The NPC must be able to get back, but not over an edge.
  const isOnGrid = ai.navi.nav.walkable(pos.x, pos.z, pos.y);
  if (!isOnGrid && isLevel(c, motion.normalize(), EDGE_METRES)) return;
  input.moveY = 0;
  input.sprint = false;
}

/** Keeps the NPC from strafing to one side for a while. */
export function avoidStrafing({ blockedStrafe, world }: AiState, side: number): void {
  blockedStrafe.side = side;
  blockedStrafe.until = world.time + TURN_BACK_SECONDS;
}

function isWayClear({ c, navi }: AiState): boolean {
  const { x, y, z } = c.pos;
  c.moveVector(c.yaw, motion).setLength(PROBE_METRES);
  return navi.navGrid.clear(x, z, x + motion.x, z + motion.z, y);
}
