import { yawFromDir } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { AiState } from './aiState.ts';

/** The part of a walker's way that is kept free, in metres. It is as wide as both bodies and `gap`. */
const WAY = { length: 2, height: 1.5, gap: 0.2 };
/** Metres. A step that the walls shorten to less than `least` isn't worth taking. */
const STEP = { length: 0.6, least: 0.4 };
/** In order of preference: how far each leads to the nearer side, and along the way. */
const STEPS = [
  [1, 0],
  [1, 1],
  [-1, 1],
  [-1, 0],
] as const;

const way = new V();
const step = new V();
const end = new V();

/** Steps aside for a walker, or goes ahead where there is no room. Returns whether the NPC moves in this step. */
export function makeWay(ai: AiState, walker: Character): boolean {
  const { c } = ai;
  if (walker.state !== 'ground' || walker.moveVector(walker.yaw, way).lengthSq() === 0) return false;
  way.normalize();
  const [dx, dz] = [c.pos.x - walker.pos.x, c.pos.z - walker.pos.z];
  const ahead = dx * way.x + dz * way.z;
  const right = dz * way.x - dx * way.z;
  if (ahead < 0 || ahead > WAY.length || Math.abs(right) > c.radius + walker.radius + WAY.gap) return false;
  if (Math.abs(c.pos.y - walker.pos.y) > WAY.height) return false;
  const side = right < 0 ? -1 : 1;
  const hasRoom = STEPS.some(([aside, along]) => {
    const across = side * aside;
    step.set(way.x * along - way.z * across, 0, way.z * along + way.x * across).normalize();
    return canStep(c);
  });
  if (!hasRoom) step.copy(way);
  ai.followingPath = true;
  ai.pathDirection.copy(step);
  c.yaw = yawFromDir(step.x, step.z);
  c.input.moveY = 1;
  c.input.sprint = walker.sprinting;
  return true;
}

/** Whether neither a wall nor an edge is in the way of `step`. The navigation grid leaves out what is close to walls. */
function canStep({ world, pos, bodyHeight, radius, body }: Character): boolean {
  end.copy(pos).addScaledVector(step, STEP.length);
  const y = world.landingHeight(end.x, end.z, pos.y);
  if (Math.abs(y - pos.y) > body.stepUp) return false;
  end.y = y;
  world.pushOut(end, bodyHeight, radius, body.stepUp);
  return (end.x - pos.x) * step.x + (end.z - pos.z) * step.z > STEP.least;
}
