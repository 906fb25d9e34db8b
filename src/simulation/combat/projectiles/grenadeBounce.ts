// A grenade's motion in a world without rigid bodies.
import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { ProjectileRecord, ProjectileWorld } from './projectileRecord.ts';
import { isUnderwater } from './sweep.ts';

const DEFAULT_RESTITUTION = 0.35;
/** The fraction of gravity that acts in water, and the drag there per second. */
export const WATER = { gravity: 0.25, drag: 3 };
/** In metres: the look-ahead, the gap kept, and the probes that find the blocked axis. */
const WALL = { lookAhead: 0.1, gap: 0.12, probe: 0.35 };
/** The fraction of the vertical speed that a wall bounce keeps. */
const WALL_VERTICAL_FACTOR = 0.7;
/** m/s below which an axis is not probed. */
const MIN_PROBE_SPEED = 0.05;
export const IGNORE_THROWER_SECONDS = 0.4;
const CHARACTER_RESTITUTION = 0.25;
/** In metres: the resting height, and how far above the grenade the ground is looked for. */
const GROUND = { rest: 0.08, lookAbove: 0.3 };
/** m/s below which it stops bouncing. */
const MIN_BOUNCE_SPEED = 1.5;
export const ROLLING_DRAG_PER_SECOND = 4;
const ROLL_RADIANS_PER_METRE = 3;

const direction = new V();

export function bounceGrenade(world: ProjectileWorld, grenade: ProjectileRecord, dt: number): void {
  const { mesh, vel, owner, life, def } = grenade;
  const pos = mesh.position;
  const restitution = def?.bounce ?? DEFAULT_RESTITUTION;
  const inWater = isUnderwater(world, pos);
  vel.y -= PHYSICS.rockGravity * dt * (inWater ? WATER.gravity : 1);
  if (inWater) vel.multiplyScalar(Math.max(0, 1 - WATER.drag * dt));
  moveAndBounce(world, pos, vel, restitution, dt);

  const ignored = life < IGNORE_THROWER_SECONDS ? owner : undefined;
  if (world.characters.some((character) => character !== ignored && character.hitTest(pos))) {
    vel.multiplyScalar(-CHARACTER_RESTITUTION);
    vel.y = Math.abs(vel.y);
  }

  const rest = world.groundHeight(pos.x, pos.z, pos.y + GROUND.lookAbove) + GROUND.rest;
  if (pos.y < rest) {
    pos.y = rest;
    if (vel.y < 0) vel.y = vel.y < -MIN_BOUNCE_SPEED ? -vel.y * restitution : 0;
    const kept = Math.max(0, 1 - ROLLING_DRAG_PER_SECOND * dt);
    vel.x *= kept;
    vel.z *= kept;
  }
  mesh.rotation.x += Math.hypot(vel.x, vel.z) * dt * ROLL_RADIANS_PER_METRE;
}

function moveAndBounce(world: ProjectileWorld, pos: V, vel: V, restitution: number, dt: number): void {
  const step = vel.length() * dt;
  if (step <= 1e-5) return;
  const wall = world.rayStatic(pos, direction.copy(vel).normalize(), step + WALL.lookAhead);
  pos.addScaledVector(direction, wall ? Math.max(0, wall.t - WALL.gap) : step);
  if (!wall) return;
  const blockedX = isBlocked(world, pos, vel, 'x');
  const blockedZ = isBlocked(world, pos, vel, 'z');
  if (blockedX || !blockedZ) vel.x *= -restitution;
  if (blockedZ || !blockedX) vel.z *= -restitution;
  vel.y *= WALL_VERTICAL_FACTOR;
}

function isBlocked(world: ProjectileWorld, pos: V, vel: V, axis: 'x' | 'z'): boolean {
  if (Math.abs(vel[axis]) <= MIN_PROBE_SPEED) return false;
  direction.set(0, 0, 0)[axis] = Math.sign(vel[axis]);
  return world.rayStatic(pos, direction, WALL.probe) !== undefined;
}
