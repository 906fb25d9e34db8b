// A tactical advance: short straight legs, preferably to points that the threat can't see.
import { flatDistance } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { AdvancePlan, AiState } from './aiState.ts';

export interface AdvanceOptions {
  /** The length of a leg, in metres. */
  readonly step?: number;
  readonly sprint?: boolean;
}

/** Radians off the direct line, in order of preference. */
const TURNS = [0, -0.45, 0.45, -0.9, 0.9, -1.25, 1.25];
const SCORE = { perMetre: 1.5, hidden: 7, perTeammate: -4 };
const PLAN_SECONDS = 2;
/** In metres. */
const SAME_FLOOR = 0.8;
const GOAL_DRIFT = 6;
const ARRIVAL = 1.2;
const MIN_PROGRESS = 0.5;
const CROWD_RADIUS = 3;

const threatEye = new V();
const eye = new V();

/** Returns whether the NPC moves in this step. */
export function advanceToward(
  ai: AiState,
  goal: Vector3Like,
  { step = 8, sprint = false }: AdvanceOptions = {},
): boolean {
  if (Math.abs(goal.y - ai.c.pos.y) > SAME_FLOOR) return ai.moveToward(goal.x, goal.z, { y: goal.y, sprint });
  if (!ai.advancePlan || isStale(ai, ai.advancePlan, goal)) {
    const point = new V().copy(bestLeg(ai, goal, step) ?? goal);
    ai.advancePlan = { goal: new V().copy(goal), point, until: ai.world.time + PLAN_SECONDS };
  }
  const { x, y, z } = ai.advancePlan.point;
  return ai.moveToward(x, z, { y, sprint, repath: 1.5 });
}

const isStale = ({ c, world, navi }: AiState, plan: AdvancePlan, goal: Vector3Like): boolean =>
  plan.until < world.time ||
  plan.goal.distanceTo(goal) > GOAL_DRIFT ||
  plan.point.distanceTo(c.pos) < ARRIVAL ||
  navi.failed;

function bestLeg(ai: AiState, goal: Vector3Like, step: number): Vector3Like | undefined {
  const { c, world, target } = ai;
  const { pos } = c;
  const { nav } = ai.navi;
  const distance = flatDistance(pos, goal);
  const length = Math.min(step, distance);
  const angle = Math.atan2(goal.z - pos.z, goal.x - pos.x);
  const threat = target?.alive && ai.sees(target) ? target.eyeWorld(threatEye) : ai.memory?.point;
  let [best, bestScore]: [Vector3Like | undefined, number] = [undefined, -Infinity];
  for (const turn of TURNS) {
    const end = nav.searchOpen(
      pos.x + Math.cos(angle + turn) * length,
      pos.z + Math.sin(angle + turn) * length,
      2,
      pos.y,
    );
    if (!end || Math.abs(end.y - pos.y) > SAME_FLOOR) continue;
    const progress = distance - flatDistance(end, goal);
    if (progress < MIN_PROGRESS || !nav.clear(pos.x, pos.z, end.x, end.z, pos.y, end.y)) continue;
    const isHidden =
      threat !== undefined && !world.lineOfSight(threat, eye.set(end.x, end.y + c.eyeHeight, end.z));
    const crowd = world.characters.filter(
      (other) =>
        other !== c && other.alive && other.team === c.team && other.pos.distanceTo(end) <= CROWD_RADIUS,
    );
    const score =
      SCORE.perMetre * progress + (isHidden ? SCORE.hidden : 0) + SCORE.perTeammate * crowd.length;
    if (score > bestScore) [best, bestScore] = [end, score];
  }
  return best;
}
