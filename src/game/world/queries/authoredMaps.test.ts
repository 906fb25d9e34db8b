import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V } from '#core/vector.ts';
import { Course, randomCourse } from '#testing/obstacleCourse.ts';
import { findRoute, walkRoute, walkTo } from '#testing/routeWalker.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';

async function enter({ objects }: Course): Promise<TestGame> {
  const game = await createTestWorld({ mapData: { objects } });
  game.world.controllers = [];
  return game;
}

// `npm run bench walkableMaps` tries many more.
// On map 30 a row of nodes lies on the very edge of a staircase.
test.each([0, 1, 2, 3, 4, 30])(
  'every stair, slab, ramp, opening and door of random map %i has a route that a character can walk, and one back',
  async (seed) => {
    const course = randomCourse(seed);
    const game = await enter(course);
    // Twice: the doors are open the second time.
    for (const goal of [...course.goals, ...course.goals.toReversed()])
      expect(walkTo(game, goal)).toBeUndefined();
  },
);

test.each([
  ['an empty doorway of 1 m', new Course().at(10.3, 10.2, 0.4).openYard(1)],
  ['stairs with four risers between two cell centres', new Course().at(10.73, 10.09).stairs(0.21, 0.31, 12)],
  ['stairs with a riser on a row of cell centres', new Course().at(20, 10).stairs(0.18, 0.3, 14)],
])('a route leads through %s, and back', async (_name, course) => {
  const game = await enter(course);
  for (const goal of [...course.goals, new V(-10, 0, 20)]) expect(walkTo(game, goal)).toBeUndefined();
});

test('a seam between two raised slabs carries people', async () => {
  const course = new Course().at(20.5, 0);
  for (const x of [-1.35, 1.35]) course.add('block', [x, 2.8, 0], [2.7, 0.2, 12]);
  const { world } = await enter(course);
  expect(world.groundHeight(20.5, 0, 3)).toBeCloseTo(3);
});

test('a route to a point against a wall ends where a character can stand', async () => {
  const game = await enter(new Course().add('block', [0, 0, 5.6], [4, 3, 1]));
  const route = findRoute(game, new V(0.5, 0, 4.95)) ?? [];
  expect(route).not.toEqual([]);
  expect(walkRoute(game, route)).toBeUndefined();
});

test('whoever comes to a small platform is not moved to the next one', async () => {
  const course = new Course()
    .at(0, 10, 0.6)
    .add('block', [0, 2.7, 0], [1.2, 0.3, 1.2])
    .add('block', [5, 2.7, 0], [4, 0.3, 4])
    .add('point', [0, 3, 0], [1, 1, 1], { properties: { name: 'Checkpoint' } });
  const { world } = await enter(course);
  const place = { x: 0, z: 10 };
  expect([world.openSpot(0, 10, 3), ...(world.map.anchors.get('Checkpoint') ?? [])]).toMatchObject([
    place,
    place,
  ]);
});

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
