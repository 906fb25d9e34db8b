import { clamp, flatDistance, yawFromDir } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { Solid } from '../../map/builtMap.ts';
import type { SeatBrain } from './seatBrain.ts';

/** In metres. */
const ALTITUDE = { cruise: 65, climbOut: 12, fire: 15, aboveTarget: 38, min: 40, max: 90, aboveGoal: 20 };
/** It flies at least `gap` metres above everything within `radius`, and looks for that every `seconds`. */
const OBSTACLES = { radius: 45, gap: 3, seconds: 0.25 };
const ORBIT_RADIUS = 95;
const ROCKET_RANGE = 220;
const SLOW_DOWN = 40;
/** Metres from its destination at which a helicopter no longer turns towards it, and descends between obstacles. */
const HOVER_RADIUS = 15;
const DESCENT_RADIUS = 8;
const LOOK_AHEAD = 45;
const ORBIT_RADIANS_PER_SECOND = 0.25;
/** How fast it turns while it hovers: with its nose on one side, the pilot would never notice anyone on the other. */
const SEARCH_RADIANS_PER_SECOND = 0.2;
/** The cosine of the largest angle between nose and target at which rockets are fired. */
const NOSE_ON = 0.94;

const point = new V();
const origin = new V();
const direction = new V();

const isInJet = ({ vehicle }: Character): boolean => vehicle?.kind === 'jet';

/** Sets the cyclic toward a point, easing off near it. */
function translateTo({ c, v }: SeatBrain, x: number, z: number): void {
  const [dx, dz] = [x - v.pos.x, z - v.pos.z];
  const [sin, cos] = [Math.sin(v.heading), Math.cos(v.heading)];
  const scale = 1 / Math.max(Math.hypot(dx, dz), SLOW_DOWN);
  c.input.moveY = (dx * sin + dz * cos) * scale;
  c.input.moveX = (dz * sin - dx * cos) * scale;
}

/**
 * Turns towards a point, unless the helicopter is right over it: there the bearing swings round, and it would spin.
 * Returns whether it turned.
 */
function turnTo({ c, v }: SeatBrain, goal: Vector3Like): boolean {
  const isAway = flatDistance(goal, v.pos) > HOVER_RADIUS;
  if (isAway) c.yaw = yawFromDir(goal.x - v.pos.x, goal.z - v.pos.z);
  return isAway;
}

/** Flies to a given destination and hovers above it. */
export function flyHeliTo(brain: SeatBrain, goal: Vector3Like): void {
  const { c, v, world } = brain;
  const { x, y, z } = goal;
  const height = Math.max(y, world.landingHeight(x, z, y) + ALTITUDE.aboveGoal);
  translateTo(brain, x, z);
  c.input.up = v.pos.y < height - 2;
  c.input.down = v.pos.y > height + 2;
  c.pitch = 0;
  turnTo(brain, goal);
  if (flatDistance(goal, v.pos) > DESCENT_RADIUS) climbOverObstacles(brain);
}

/** Climbs to a safe height, then roams, or circles its target with the nose on it and fires rockets. */
export function heliPilot(brain: SeatBrain): void {
  const { c, v } = brain;
  const altitude = v.altitude();
  const target = brain.retarget(0.8, 280, isInJet);
  const wanted = target ? circle(brain, brain.pointOf(target, point), altitude) : roam(brain);
  if (altitude < ALTITUDE.climbOut) c.input.moveX = c.input.moveY = 0;
  c.input.up = altitude < wanted - 3 || isObstacleAhead(brain);
  c.input.down = !c.input.up && altitude > wanted + 5;
  climbOverObstacles(brain);
}

/** Stops the helicopter until it is above everything near, and keeps it there. */
function climbOverObstacles(brain: SeatBrain): void {
  const { c, v, dt } = brain;
  const { gap, seconds } = OBSTACLES;
  brain.untilScan -= dt;
  if (brain.untilScan <= 0) {
    brain.untilScan = seconds;
    brain.obstacleTop = highestTop(brain);
  }
  const room = v.pos.y - brain.obstacleTop;
  if (room < gap) c.input.moveX = c.input.moveY = 0;
  if (room < gap + 1) c.input.up = true;
  if (room < gap + 3) c.input.down = false;
}

/** Among the obstacles near that the helicopter can climb over. */
function highestTop({ v, world }: SeatBrain): number {
  const { radius, gap } = OBSTACLES;
  const { x, z } = v.pos;
  const limit = v.def.kind === 'heli' ? v.def.ceiling - gap : Infinity;
  let top = -Infinity;
  const compare = ({ maxY }: Solid): boolean => {
    if (maxY > top && maxY < limit) top = maxY;
    return false;
  };
  world.map.solidIndex.within(x - radius, z - radius, x + radius, z + radius, [], compare);
  return top;
}

/** Returns the altitude to hold, as does `roam`. */
function circle(brain: SeatBrain, target: V, altitude: number): number {
  const { c, v } = brain;
  brain.orbit += brain.dt * ORBIT_RADIANS_PER_SECOND * brain.side;
  translateTo(
    brain,
    target.x + ORBIT_RADIUS * Math.sin(brain.orbit),
    target.z + ORBIT_RADIUS * Math.cos(brain.orbit),
  );
  brain.look(target);
  const ahead = (target.x - v.pos.x) * Math.sin(v.heading) + (target.z - v.pos.z) * Math.cos(v.heading);
  const isNoseOn = ahead > NOSE_ON * flatDistance(target, v.pos);
  c.input.fire = altitude > ALTITUDE.fire && isNoseOn && v.pos.distanceTo(target) < ROCKET_RANGE;
  return clamp(target.y - v.pos.y + altitude + ALTITUDE.aboveTarget, ALTITUDE.min, ALTITUDE.max);
}

function roam(brain: SeatBrain): number {
  const goal = brain.goal();
  if (goal) {
    translateTo(brain, goal.x, goal.z);
    if (!turnTo(brain, goal)) brain.c.yaw += SEARCH_RADIANS_PER_SECOND * brain.dt;
    brain.c.pitch = -0.1;
    brain.aimAt(point.set(goal.x, 0, goal.z));
  }
  return ALTITUDE.cruise;
}

function isObstacleAhead({ v, world }: SeatBrain): boolean {
  direction.set(v.vel.x, 0, v.vel.z);
  // A hovering helicopter has no direction to look in.
  if (direction.lengthSq() < 0.01) return false;
  return (
    world.rayStatic(origin.copy(v.pos).setY(v.pos.y + 1.5), direction.normalize(), LOOK_AHEAD) !== undefined
  );
}
