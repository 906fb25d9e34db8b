import { INVENTORY } from '#content/stock/inventory.ts';
import { assert, isWithin } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import type { NpcActionResult } from '../tasks/task.ts';
import {
  type ActionState,
  blocked,
  RUNNING,
  SUCCEEDED,
  seatRole,
  targetCharacter,
  targetPoint,
} from './actionState.ts';
import { faceKeepingMotion } from './npcInput.ts';

const GUNNER_ROLE = /gunner/i;
const MAX_REACH_METRES = 10;
/** The cosine of the largest angle between the look direction and a point to interact with. */
const FACING_COS = 0.7;

const point = new V();
const eye = new V();
const look = new V();

export function aim(action: ActionState): NpcActionResult {
  faceKeepingMotion(action.ai, targetPoint(action, point));
  return RUNNING;
}

/** Narrows the NPC's fighting to the task's target. It never attacks what it doesn't perceive. */
export function attack(action: ActionState): NpcActionResult {
  const { ai } = action;
  const { c } = ai;
  const enemy = targetCharacter(action);
  if (!enemy || enemy !== ai.target || !ai.targetAllowed(enemy)) return blocked('target-not-observed');
  if (c.inVehicle) {
    if (!GUNNER_ROLE.test(seatRole(c))) return blocked('seat-action-needs-vehicle-policy');
    const seat = ai.ensureVehicleBrain();
    seat.look(seat.pointOf(enemy, point));
    c.input.fire = true;
    return RUNNING;
  }
  // A movement task's sprint must survive. Firing also chooses the weapon: a second choice here could undo it.
  const { sprint } = c.input;
  ai.fireAtVisibleTarget(ai.dt);
  c.input.sprint = sprint;
  return RUNNING;
}

/** Uses the held item on the target position. A throw estimates its flight time from the distance. */
export function fire(action: ActionState): NpcActionResult {
  const { ai } = action;
  if (ai.c.inVehicle) return blocked('use-vehicle-policy');
  faceKeepingMotion(ai, targetPoint(action, point));
  ai.c.attackAt(point.clone());
  return RUNNING;
}

export function reload({ ai: { c } }: ActionState): NpcActionResult {
  if (c.inVehicle) return blocked('unsupported-seat-action');
  c.reload();
  return c.reloading ? RUNNING : SUCCEEDED;
}

/** Holds the item of a weapon slot. Returns false if there is none. */
export function equip({ ai: { c } }: ActionState, name: unknown): boolean {
  const slot = INVENTORY.weapons.find((known) => known === name);
  if (!slot || !c.inv.weapons[slot]) return false;
  c.select(slot);
  return true;
}

/** Uses the held tool on the target, if that is within reach and in sight. */
export function interact(action: ActionState, reach = 3): boolean {
  assert(isWithin(reach, 0, MAX_REACH_METRES), 'Tool reach must be 0–10 meters');
  const { ai } = action;
  const { c, world } = ai;
  targetPoint(action, point);
  if (c.pos.distanceTo(point) > reach || !world.lineOfSight(c.eyeWorld(eye), point)) return false;
  faceKeepingMotion(ai, point);
  if (c.lookDir(look).dot(point.sub(eye).normalize()) < FACING_COS) return false;
  c.input.useTool = true;
  return true;
}
