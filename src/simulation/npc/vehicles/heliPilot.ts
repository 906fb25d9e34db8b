import { clamp, flatDistance, yawFromDir } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { SeatBrain } from './seatBrain.ts';

/** In metres. */
const ALTITUDE = { cruise: 65, climbOut: 12, fire: 15, aboveTarget: 38, min: 40, max: 90, aboveGoal: 20 };
const ORBIT_RADIUS = 95;
const ROCKET_RANGE = 220;
const SLOW_DOWN = 40;
const HOVER_RADIUS = 15;
const LOOK_AHEAD = 45;
const ORBIT_RADIANS_PER_SECOND = 0.25;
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

/** Flies to a given destination and hovers above it. */
export function flyHeliTo(brain: SeatBrain, { x, y, z }: Vector3Like): void {
  const { c, v, world } = brain;
  const height = Math.max(y, world.landingHeight(x, z, y) + ALTITUDE.aboveGoal);
  translateTo(brain, x, z);
  c.input.up = v.pos.y < height - 2;
  c.input.down = v.pos.y > height + 2;
  // Right over the goal its bearing swings round, and the helicopter would spin after it.
  if (Math.hypot(x - v.pos.x, z - v.pos.z) > HOVER_RADIUS) c.yaw = yawFromDir(x - v.pos.x, z - v.pos.z);
  c.pitch = 0;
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
  const { c, v } = brain;
  const goal = brain.goal();
  if (goal) {
    translateTo(brain, goal.x, goal.z);
    c.yaw = yawFromDir(goal.x - v.pos.x, goal.z - v.pos.z);
    c.pitch = -0.1;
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
