import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V } from '#core/vector.ts';
import type { Waypoint } from '#simulation/navigation/smoothPath.ts';
import { Course, randomCourse } from '#testing/obstacleCourse.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';

/** `COURSES=200` tries more documents. */
const COURSES = Number(process.env.COURSES ?? 6);
const ARRIVAL_METRES = 0.3;

function findRoute({ world, player, step }: TestGame, goal: V): Waypoint[] | undefined {
  let route: Waypoint[] | undefined;
  const { x, y, z } = player.pos;
  world.paths.request(x, z, goal.x, goal.z, (found) => (route = found), {
    fromY: y,
    toY: goal.y,
    actor: player,
  });
  while (world.paths.pending > 0) step();
  return route;
}

/** Walks the first route that is found, steering straight at each waypoint. Returns what went wrong, if anything. */
function walkTo(game: TestGame, goal: V): string | undefined {
  const { world, player, step } = game;
  const route = findRoute(game, goal);
  if (!route) return `no route to ${goal.toArray()}`;
  for (const { x, y, z } of route) {
    const distance = (): number => Math.hypot(x - player.pos.x, z - player.pos.z);
    for (const deadline = world.time + 4 + distance() / 2; distance() > ARRIVAL_METRES; step()) {
      if (world.time > deadline) return `stuck at ${player.pos.toArray()} on the way to ${[x, y, z]}`;
      player.yaw = Math.atan2(player.pos.x - x, player.pos.z - z);
      player.input.moveY = world.doors.preparePassage(player, new V(x, y, z)) ? 1 : 0;
    }
  }
  player.input.moveY = 0;
  step(0.5);
  return player.pos.distanceTo(goal) < 1.5
    ? undefined
    : `ended at ${player.pos.toArray()}, not ${goal.toArray()}`;
}

async function enter({ objects }: Course): Promise<TestGame> {
  const game = await createTestWorld({ mapData: { objects } });
  game.world.controllers = [];
  return game;
}

test.each(Array.from({ length: COURSES }, (_, seed) => seed))(
  'every stair, slab, ramp and door of random map %i has a route that a character can walk, and one back',
  async (seed) => {
    const course = randomCourse(seed);
    const game = await enter(course);
    // Twice: the doors are open the second time.
    for (const goal of [...course.goals, ...course.goals.toReversed()])
      expect(walkTo(game, goal)).toBeUndefined();
  },
);

test('a low block that is not walkable is walked around', async () => {
  const game = await enter(
    new Course().add('block', [0, 0, 5], [10, 0.3, 1], { properties: { walkable: false } }),
  );
  expect(walkTo(game, new V(0, 0, 10))).toBeUndefined();
});

test('a goal on a roof is refused without searching the whole map', async () => {
  const game = await enter(new Course().add('block', [30, 0, 30], [10, 5, 10]));
  expect(findRoute(game, new V(30, 5, 30))).toBeUndefined();
  expect(game.world.paths.stats.expanded).toBeLessThan(game.world.nav.nodeCount / 4);
});

test('a door view answers every query of its grid', async () => {
  const { world } = await enter(new Course().at(10, 10).yard(1));
  const view = world.nav.forActor();
  const cell = view.index(0.5, 0.5);
  expect([view.openNode(cell, 0, 1), view.passableNode(cell, 0, 1)]).toEqual([cell, cell]);
});

test('on a huge map, a block near the spawn point leaves it in place', async () => {
  const { bounds, terrain } = newMap({ size: 8192 }).data;
  const { objects } = new Course().add('block', [8, 0, 8], [3, 3, 3]);
  const { world } = await createTestWorld({ mapData: { bounds, terrain, objects } });
  expect(world.map.spawnPoints).toEqual([new V(0, 0, 0)]);
  expect(world.tankNav.nodeCount).toBeLessThan(300_000);
});
