// Finds routes and walks them with a real character, without any of an NPC's replanning or sidestepping.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Waypoint } from '#simulation/navigation/smoothPath.ts';

const STEP_SECONDS = 1 / 60;
const WAYPOINT_RADIUS_METRES = 0.2;
const ARRIVAL_METRES = 1;
const SETTLE_STEPS = 30;

/** The world must have no controllers, which would overwrite the character's input. */
export interface Walk {
  readonly world: World;
  readonly player: Character;
}

const format = ({ x, y, z }: Waypoint): string => [x, y, z].map((value) => value.toFixed(2)).join(', ');

export function findRoute({ world, player }: Walk, goal: Waypoint): Waypoint[] | undefined {
  let route: Waypoint[] | undefined;
  const { x, y, z } = player.pos;
  world.paths.request(x, z, goal.x, goal.z, (found) => (route = found), {
    fromY: y,
    toY: goal.y,
    actor: player,
  });
  while (world.paths.pending > 0) world.paths.update();
  return route;
}

/** Steers straight at each waypoint in turn. Returns what went wrong, if anything. */
export function walkRoute({ world, player }: Walk, route: readonly Waypoint[]): string | undefined {
  const { pos, input } = player;
  const next = new V().copy(pos);
  const distance = (): number => Math.hypot(next.x - pos.x, next.z - pos.z);
  for (const waypoint of route) {
    const from = format(next);
    next.copy(waypoint);
    const deadline = world.time + 4 + distance() / 2;
    while (distance() > WAYPOINT_RADIUS_METRES) {
      if (world.time > deadline) return `stuck at ${format(pos)} between ${from} and ${format(next)}`;
      player.yaw = Math.atan2(pos.x - next.x, pos.z - next.z);
      input.moveY = world.doors.preparePassage(player, next) ? 1 : 0;
      world.simulate(STEP_SECONDS);
    }
  }
  input.moveY = 0;
  for (let n = 0; n < SETTLE_STEPS; n++) world.simulate(STEP_SECONDS);
  return pos.distanceTo(next) < ARRIVAL_METRES ? undefined : `ended at ${format(pos)}, not ${format(next)}`;
}

/** Finds a route that ends at the goal, and walks it. Returns what went wrong, if anything. */
export function walkTo(walk: Walk, goal: V): string | undefined {
  const route = findRoute(walk, goal);
  const end = route?.at(-1);
  if (!route || !end || goal.distanceTo(end) > ARRIVAL_METRES) return `no route to ${format(goal)}`;
  return walkRoute(walk, route);
}
