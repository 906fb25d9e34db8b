import { yawFromDir } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { AiState } from './aiState.ts';

/** The part of a walker's way that is kept free, in metres. It is as wide as both bodies and `gap`. */
const WAY = { length: 2, height: 1.5, gap: 0.2 };
/** In metres: between two tests for walls and edges, the least that is worth a step, and how far walls may shift it. */
const STEP = { length: 0.6, least: 0.3, shift: 0.2 };
/** In order of preference: how far each leads to the nearer side, and along the way. */
const STEPS = [
  [1, 0],
  [1, 1],
  [-1, 1],
  [-1, 0],
] as const;
/** Choosing anew on every step, the NPC would turn to and fro. */
const COMMIT_SECONDS = 0.5;

const way = new V();
const step = new V();
const end = new V();

/** Rise over run from which a slope counts as stairs. */
const STEEP = 0.4;
/** Metres, along each axis, within which an NPC lets somebody come down the stairs. */
const YIELD_DISTANCE = 4;

/**
 * Two who meet on narrow stairs push against each other. Once it is stuck, the one that goes up lets teammates come down
 * first, until it gives up its route. Returns whether it is busy with that.
 */
export function yieldOnStairs(ai: AiState): boolean {
  const { c, navi, stepAside, world } = ai;
  if (navi.failures === 0 || navi.failed || !navi.goal || navi.goal.y < c.pos.y + c.body.stepUp) return false;
  const walker = world.characters.find((other) => c.isFriend(other) && comesDown(other, c));
  if (!walker) return world.time < stepAside.until;
  makeWay(ai, walker);
  return true;
}

/** Whether somebody walks down stairs towards a character. */
function comesDown(walker: Character, { pos, radius }: Character): boolean {
  const rise = walker.pos.y - pos.y;
  if (rise <= 0 || rise > YIELD_DISTANCE || walker.state !== 'ground') return false;
  const [dx, dz] = [pos.x - walker.pos.x, pos.z - walker.pos.z];
  const distance = Math.hypot(dx, dz);
  const contact = radius + walker.radius;
  // Two who touch may stand on neighbouring steps.
  if (distance > YIELD_DISTANCE || rise < STEEP * (distance - contact)) return false;
  walker.moveVector(walker.yaw, way);
  const across = Math.abs(dz * way.x - dx * way.z);
  return dx * way.x + dz * way.z > 0 && across < contact + WAY.gap;
}

/** Steps aside for a walker, or goes ahead where there is no room. Returns whether it is busy with that. */
export function makeWay(ai: AiState, walker: Character): boolean {
  const { c, world, stepAside } = ai;
  if (walker.state !== 'ground' || walker.moveVector(walker.yaw, way).lengthSq() === 0) return false;
  way.normalize();
  const [dx, dz] = [c.pos.x - walker.pos.x, c.pos.z - walker.pos.z];
  const ahead = dx * way.x + dz * way.z;
  const right = dz * way.x - dx * way.z;
  const width = c.radius + walker.radius + WAY.gap;
  if (Math.abs(c.pos.y - walker.pos.y) > WAY.height) return false;
  const isCommitted = world.time < stepAside.until;
  if (ahead < 0 || ahead > WAY.length || Math.abs(right) > width) return isCommitted;
  if (!isCommitted || !canWalk(c, stepAside.direction, STEP.least)) {
    if (!chooseStep(c, right, width)) return false;
    stepAside.direction.copy(step);
    stepAside.until = world.time + COMMIT_SECONDS;
  }
  const { direction } = stepAside;
  ai.followingPath = true;
  ai.pathDirection.copy(direction);
  c.yaw = yawFromDir(direction.x, direction.z);
  c.input.moveY = 1;
  c.input.sprint = walker.sprinting;
  return true;
}

/** Sets `step`, given the offset from the middle of the way and half its width. Returns false if there is none. */
function chooseStep(c: Character, right: number, width: number): boolean {
  const side = right < 0 ? -1 : 1;
  const hasRoom = STEPS.some(([aside, along]) => {
    const across = side * aside;
    step.set(way.x * along - way.z * across, 0, way.z * along + way.x * across);
    const metres = (width - right * across) * step.length();
    return canWalk(c, step.normalize(), metres);
  });
  if (hasRoom || isLevel(c, step.copy(way), STEP.length)) return true;
  // At a dead end it lets the walker squeeze past.
  return canWalk(c, step.set(-way.z * side, 0, way.x * side), STEP.least);
}

/** Whether neither a wall nor an edge is in the way. The navigation grid leaves out what is close to walls. */
function canWalk(c: Character, direction: V, metres: number): boolean {
  const { world, bodyHeight, radius, body } = c;
  for (let walked = 0; walked < metres; ) {
    walked = Math.min(metres, walked + STEP.length);
    if (!isLevel(c, direction, walked)) return false;
    const { x, z } = end;
    world.pushOut(end, bodyHeight, radius, body.stepUp);
    if (Math.hypot(end.x - x, end.z - z) > STEP.shift) return false;
  }
  return true;
}

/** Whether the ground is about as high at that distance. Sets `end` to the point. */
export function isLevel({ world, pos, body }: Character, direction: V, metres: number): boolean {
  end.copy(pos).addScaledVector(direction, metres);
  end.y = world.landingHeight(end.x, end.z, pos.y);
  return Math.abs(end.y - pos.y) <= body.stepUp;
}
