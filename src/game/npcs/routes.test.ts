import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { randomCourse } from '#testing/obstacleCourse.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';
import { addNpc } from './testing/basicNpcs.ts';

const ARRIVAL_METRES = 1.5;
const MAX_STANDSTILL_SECONDS = 5;

/** Sends one NPC on each trip at the same time. Returns those that don't arrive, or that stand stuck on the way. */
function failedTrips(
  { world, step }: TestGame,
  trips: readonly (readonly [V, V])[],
  seconds: number,
): string[] {
  const failures: string[] = [];
  let walkers = trips.map(([from, to]) => {
    const ai = addNpc(world, [from.x, from.z], {
      idle: (ai) => ai.moveToward(to.x, to.z, { y: to.y, sprint: true }),
    });
    return { ai, to, last: from.clone(), movedAt: world.time };
  });
  for (const end = world.time + seconds; walkers.length > 0; step(0.25)) {
    walkers = walkers.filter((walker) => {
      const { c, navi } = walker.ai;
      if (navi.waiting || c.pos.distanceTo(walker.last) > 0.5)
        Object.assign(walker, { last: c.pos.clone(), movedAt: world.time });
      const hasArrived = c.pos.distanceTo(walker.to) < ARRIVAL_METRES;
      if (!hasArrived && world.time < end && world.time - walker.movedAt <= MAX_STANDSTILL_SECONDS)
        return true;
      if (!hasArrived) failures.push(`at ${c.pos.toArray()} on the way to ${walker.to.toArray()}`);
      world.removeCharacter(c);
      return false;
    });
  }
  return failures;
}

test('at least 98 of 100 NPCs reach random points of the city', async () => {
  const game = await createTestWorld({ map: 'city' });
  const { map, random } = game.world;
  const pick = () => map.interest[Math.floor(random() * map.interest.length)] ?? new V();
  const failures = failedTrips(
    game,
    Array.from({ length: 100 }, () => [pick(), pick()] as const),
    240,
  );
  expect(failures.slice(2)).toEqual([]);
});

test('tanks reach points behind houses of the city', async () => {
  const { world, step } = await createTestWorld({ map: 'city' });
  const drives = [
    [272, -160, 183, -95],
    [-67, 97, 104, -36],
    [-32, 0, -231, 50],
    [144, 96, -35, 10],
    [32, 16, 134, -35],
  ].map(([x = 0, z = 0, goalX = 0, goalZ = 0]) => {
    const goal = new V(goalX, world.map.heightAt(goalX, goalZ), goalZ);
    const ai = addNpc(world, [x, z], { idle: () => {} });
    const tank = world.addVehicle('tank', ai.c.team, 0, new V(x, world.map.heightAt(x, z), z)) as Vehicle;
    tank.enter(ai.c);
    ai.vehicleGoal = goal;
    return { tank, goal };
  });
  const left = () => drives.filter(({ tank, goal }) => tank.pos.distanceTo(goal) > 8);
  while (world.time < 80 && left().length > 0) step(0.25);
  expect(left().map(({ goal }) => goal.toArray())).toEqual([]);
});

test.each([1, 2, 3, 4, 5, 6])(
  'NPCs climb the stairs and ramps, and open the doors, of random map %i',
  async (seed) => {
    const { objects, goals } = randomCourse(seed);
    const game = await createTestWorld({ mapData: { objects } });
    expect(
      failedTrips(
        game,
        goals.flatMap((goal, n) => [-45, 45].map((z) => [new V(n * 8 - 30, 0, z), goal] as const)),
        70,
      ),
    ).toEqual([]);
  },
);

test.each([0, 0.7, Math.PI / 2])(
  'an NPC walks around a car parked at heading %f without stalling',
  async (heading) => {
    const game = await createTestWorld();
    game.world.addVehicle('brisco-truck.truck', 'neutral', 0, new V(20, 0, 0), heading);
    expect(failedTrips(game, [[new V(20, 0, -10), new V(20, 0, 10)]], 4)).toEqual([]);
  },
);

test('NPCs walk around a tank that lies on its roof', async () => {
  const game = await createTestWorld();
  const tank = game.world.addVehicle('tank', 'neutral', 0, new V(20, 3, 0)) as Vehicle;
  tank.roll = Math.PI;
  tank.syncGroup();
  game.step(3);
  const trips = [-1, 0, 1].map((x) => [new V(20 + x, 0, -10), new V(20 - x, 0, 10)] as const);
  expect(failedTrips(game, trips, 7)).toEqual([]);
});

test('NPCs walk around vehicles that stand too close to pass between', async () => {
  const game = await createTestWorld();
  game.world.addVehicle('heli', 'neutral', 0, new V(-22.8, 0, 0.8), Math.PI / 2);
  game.world.addVehicle('tank', 'neutral', 0, new V(-15.7, 0, -0.5), Math.PI / 2);
  const ends = [-28, -22, -19, -12].flatMap((x) => [-12, 12].map((z) => new V(x, 0, z)));
  const trips = ends.map((from) => [from, new V(-40 - from.x, 0, -from.z)] as const);
  expect(failedTrips(game, trips, 15)).toEqual([]);
});
