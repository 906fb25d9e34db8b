import { CHARACTER } from '#content/stock/character.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { NpcActionResult } from '../tasks/task.ts';
import type { ActionWorld, RouteOptions } from './actionController.ts';
import { type ActionState, blocked, canDrive, RUNNING, SUCCEEDED, targetPoint } from './actionState.ts';
import { setMotion } from './npcInput.ts';

export interface MoveOptions extends Omit<RouteOptions, 'y'> {
  /** The arrival distance in metres; 1 by default. */
  readonly distance?: number;
}

const point = new V();
const motion = new V();

/**
 * The height at which somebody on foot gets to a position: that of the floor below, as the middle of a zone is in the air.
 * Over deep water it is the position's own, which may be that of a jetty beside it.
 */
export function walkingHeight(world: ActionWorld, { x, y, z }: Vector3Like): number {
  const floor = world.groundHeight(x, z, y);
  return world.waveHeight(x, z) - floor > CHARACTER.swimDepth ? y : floor;
}

/** Follows a route to the target. It never turns the character, whose facing belongs to the holder of "aim". */
export function move(action: ActionState, options: MoveOptions = {}): NpcActionResult {
  const { ai, targets, target } = action;
  const { c, navi } = ai;
  targetPoint(action, point);
  if (c.inVehicle) return drive(action);
  const isThere = (): boolean => c.pos.distanceTo(point) <= (options.distance ?? 1);
  // Somebody may already stand there on top of an obstacle, which isn't a floor.
  if (!targets.isReference(target) && !isThere()) point.y = walkingHeight(ai.world, point);
  if (isThere()) {
    navi.stop();
    return action.type === 'follow' ? RUNNING : SUCCEEDED;
  }
  const { yaw } = c;
  ai.moveToward(point.x, point.z, { ...options, y: point.y });
  c.moveVector(c.yaw, motion);
  c.yaw = yaw;
  setMotion(c, motion);
  return navi.failed ? blocked('path-unreachable') : RUNNING;
}

function drive({ ai }: ActionState): NpcActionResult {
  if (!canDrive(ai.c)) return blocked('seat-cannot-drive');
  const kind = ai.c.vehicle?.kind;
  if (kind !== 'tank' && kind !== 'car') return blocked('use-vehicle-policy');
  const seat = ai.ensureVehicleBrain();
  seat.dt = ai.dt;
  seat.driveTo(point.x, point.z);
  return RUNNING;
}

export function hold({ ai: { c, navi } }: ActionState): NpcActionResult {
  navi.stop();
  c.input.moveX = 0;
  c.input.moveY = 0;
  return RUNNING;
}

export function navigateVehicle(action: ActionState): NpcActionResult {
  const { ai } = action;
  if (!ai.c.inVehicle) return blocked('not-seated');
  if (!canDrive(ai.c)) return blocked('seat-cannot-drive');
  const isSteering = ai.ensureVehicleBrain().navigate(targetPoint(action, point), ai.dt);
  return isSteering ? RUNNING : blocked('unsupported-vehicle');
}
