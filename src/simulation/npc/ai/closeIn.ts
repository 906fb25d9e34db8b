// Getting within reach of a target with a melee weapon.
import { AI } from '#content/stock/npcCombat.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { avoidVehicles } from '../navigator/avoidVehicles.ts';
import type { AiState } from './aiState.ts';
import { between } from './npcWorld.ts';

/** The fraction of a weapon's range to which the NPC approaches. */
const REACH = 0.8;
const SPRINT_METRES = 4;
const REPATH_METRES = 1;
/** It keeps to a route for this long: at a corner, the straight way may be clear on every other step. */
const DETOUR_SECONDS = 0.5;
/** Seconds for which it gives up a target to which no route leads. It throws rocks meanwhile, if it has hands. */
const GIVE_UP_SECONDS = [5, 9] as const;

/** One step toward a target, given its flat distance and the weapon's range. Returns whether to swing meanwhile. */
export function closeIn(ai: AiState, target: Character, distance: number, range: number): boolean {
  const { c, navi, world } = ai;
  const { input } = c;
  const { x, y, z } = target.pos;
  const { length = 0, offsetZ = 0 } = c.body.hitbox ?? {};
  // Closer, the head of a long body would be inside the target. One that walks away would get out of reach, though.
  const nose = target.moving ? 0 : length / 2 + offsetZ + target.radius;
  const reach = clamp(nose, REACH * range, range);
  const isLevel = Math.abs(y - c.pos.y) < c.eyeHeight;
  input.moveX = 0;
  const isInReach = isLevel && distance <= reach;
  if (isInReach && isSwingClear(c, target)) {
    navi.stop();
    return true;
  }
  const sprint = distance > SPRINT_METRES;
  const isOnDetour = world.time < ai.detourUntil;
  if (isLevel && !isInReach && !isOnDetour && isWayClear(ai, target, 1 - reach / distance)) {
    navi.stop();
    ai.followingPath = true;
    input.moveY = 1;
    input.sprint = sprint;
    return true;
  }
  if (!isOnDetour) ai.detourUntil = world.time + DETOUR_SECONDS;
  const isUnderWay = ai.moveToward(x, z, { y, sprint, repath: REPATH_METRES }) || navi.waiting;
  if (!isUnderWay && navi.isRouteOver) {
    navi.reset();
    ai.outOfReachUntil = world.time + between(world, ...GIVE_UP_SECONDS);
    ai.setMode('reposition', between(world, ...AI.repositionTime));
  }
  return false;
}

/** A small body may see a target through a window, but strikes the wall below it. */
function isSwingClear(c: Character, { pos }: Character): boolean {
  const eye = c.eyeWorld(new V());
  return c.world.lineOfSight(eye, new V(pos.x, eye.y, pos.z));
}

/** Whether the NPC can walk this fraction of the straight line to a target, and is level with it there. */
function isWayClear({ c, navi, world }: AiState, target: Character, fraction: number): boolean {
  const { x, y, z } = c.pos;
  if (avoidVehicles(world.vehicles, navi.navGrid, c.pos, target.pos) !== target.pos) return false;
  const [endX, endZ] = [x + (target.pos.x - x) * fraction, z + (target.pos.z - z) * fraction];
  // A slope may lead down to the foot of the wall on which the target stands.
  if (Math.abs(target.pos.y - world.groundHeight(endX, endZ, y)) >= c.eyeHeight) return false;
  return navi.nav.clear(x, z, endX, endZ, y);
}
