import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { findInteraction } from '../../interaction/findInteraction.ts';
import type { Kit } from '../../map/kit.ts';
import { kitMap } from '../../testing/kitMap.ts';
import type { Boat } from '../boat/boat.ts';
import { openGround } from '../testing/openGround.ts';

const rounded = (pos: V): number[] => pos.toArray().map((value) => Math.round(value * 10) / 10 + 0);
const wallsAt =
  (...sides: number[]) =>
  (kit: Kit): void => {
    for (const x of sides) kit.solid(x, 0, 0.2, 12, 0, 0, 3);
  };

it.each<[string, (kit: Kit) => void, number[], number?]>([
  ['on the left', () => {}, [3.7, 0, 0]],
  ['between the car and a wall', wallsAt(2.5), [1.5, 0, 0]],
  ['on the right of a car with a wall on its left', wallsAt(1.8), [-3.7, 0, 0]],
  ['behind a car in a garage', wallsAt(1.5, -1.5), [0, 0, -3.7]],
  ['on a bridge', (kit) => kit.platform(0, 0, 4, 30, 0, 2.5), [1.5, 2.5, 0], 2.5],
  ['at an end of a narrow bridge', (kit) => kit.platform(0, 0, 2.4, 30, 0, 2.5), [0, 2.5, -3.7], 2.5],
  [
    'outside a box that has no room beside the car',
    (kit) => {
      wallsAt(1.5, -1.5)(kit);
      for (const z of [2.6, -2.6]) kit.solid(0, z, 3, 0.2, 0, 0, 3);
    },
    [3.7, 0, 0],
  ],
])('a driver gets out %s', async (_, build, spot, y = 0) => {
  const world = await openGround({ physics: false, map: kitMap(build) });
  const car = world.spawn('test.car', 0, y);
  const driver = world.crew(car);
  expect(car.exit(driver)).toBe(true);
  expect(rounded(driver.pos)).toEqual(spot);
});

it('the driver of a car on a roof without room gets out in the street, and not inside the next building', async () => {
  const build = (kit: Kit): void => {
    kit.solid(0, 0, 2, 4, 0, 0, 6);
    kit.solid(4, 0, 3, 6, 0, 0, 9);
  };
  const world = await openGround({ physics: false, map: kitMap(build) });
  for (const height of [20, 6]) {
    const spot = world.spawn('test.car', 0, height).exitSpot();
    expect(spot.y, `from ${height} m`).toBe(0);
    expect(Math.abs(spot.x - 4) > 1.5 || Math.abs(spot.z) > 3).toBe(true);
  }
});

it('a pilot gets out on a roof with ledges on all sides of the helicopter', async () => {
  const build = (kit: Kit): void => {
    kit.solid(0, 0, 24, 24, 0, 0, 6);
    for (const side of [-6, 6]) {
      kit.solid(side, 0, 10, 2, 0, 0, 6.1);
      kit.solid(0, side, 2, 10, 0, 0, 6.1);
    }
  };
  const world = await openGround({ physics: false, map: kitMap(build) });
  const heli = world.spawn('heli', 0, 6);
  const pilot = world.crew(heli);
  expect([heli.exit(pilot), pilot.pos.y]).toEqual([true, 6]);
});

it('the driver of a car between others gets out on the same deck, and not inside one of them', async () => {
  const map = kitMap((kit) => kit.platform(0, 0, 16, 20, 0, 5));
  const world = await openGround({ physics: false, map });
  for (const x of [-4.4, -2.2, 0, 2.2, 4.4]) for (const z of [-4.9, 0, 4.9]) world.spawn('test.car', x, 5, z);
  const spot = world.vehicles[7]?.exitSpot() ?? new V();
  const pushed = spot.clone();
  world.pushOut(pushed);
  expect([spot.y, pushed.distanceTo(spot)]).toEqual([5, 0]);
});

it('the crew of a tank gets out beside it on a slope', async () => {
  const heightAt = (x: number) => 0.5 * x;
  const world = await openGround({ physics: false, map: kitMap(() => {}, { heightAt }) });
  expect(rounded(world.spawn('tank').exitSpot())).toEqual([3.6, 1.8, 0]);
});

it('those who get out keep clear of people and other vehicles', async () => {
  const world = await openGround({ physics: false });
  const car = world.spawn('test.car');
  world.spawn('test.car', 2.5);
  world.character(-3.7);
  world.character(0, -3.7);
  const crew = [world.crew(car), world.crew(car)];
  for (const character of crew) car.exit(character);
  expect(crew.map(({ pos }) => rounded(pos))).toEqual([
    [-1.5, 0, 0],
    [-2.8, 0, 0],
  ]);
});

it('passengers leave a boat for the pier beside it, whatever the waves', async () => {
  const map = kitMap((kit) => kit.platform(-4, 0, 4, 12, 0, 0.9), { heightAt: () => -4, ocean: true });
  const world = await openGround({ physics: false, map });
  const boat = world.rowboat(0, 0);
  for (const wave of [-0.7, 0, 0.1]) {
    boat.pos.y = wave;
    expect(boat.exitSpot().y).toBeCloseTo(0.9);
  }
  // A driver who parks above a boat gets out onto the pier, too.
  const car = world.spawn('test.car', -4, 0.9);
  boat.x = boat.pos.x = -4;
  const driver = world.crew(car);
  expect([car.exit(driver), driver.state]).toEqual([true, 'ground']);
});

it.each(['test.car', 'heli', 'test.plane'])(
  'the driver of a %s on a low ferry gets out on its deck, and in again',
  async (type) => {
    const world = await openGround({ sea: true });
    const deck = { minX: -7, maxX: 7, minZ: -20, maxZ: 20 };
    const ferry = world.spawn<Boat>(
      world.defineVehicle('ferry', 'motorboat', {
        seats: [{ pos: [0, 1, 6], eye: 0.95, helm: true, standSpot: [0, 0.6, 7] }],
        mass: 60_000,
        deckY: 0.6,
        deck,
        hull: { ...deck, minY: -2, maxY: 0.6 },
        hitBoxes: [{ x: 0, y: -0.7, z: 0, w: 14, h: 2.6, l: 40 }],
        physics: { buoyancy: { points: [-6, 6].flatMap((x) => [-18, 18].map((z) => [x, z])) } },
      }),
    );
    const vehicle = world.spawn(type, 0, 1);
    const aside = (vehicle.def.hitBoxes[0]?.w ?? 0) / 2 + 1.7;
    const parked = [vehicle, ...[aside, -aside].map((x) => world.spawn('test.car', x, 1))];
    const driver = world.crew(vehicle, { down: true });
    world.pass(10);
    expect([vehicle.exit(driver), driver.boat]).toEqual([true, ferry]);
    const spot = ferry.toWorld(driver.local, new V());
    expect(parked.map((one) => one.footprint(0)?.contains(spot.x, spot.z))).toEqual([false, false, false]);
    const friend = world.crew(vehicle);
    vehicle.exit(friend);
    expect(friend.local.distanceTo(driver.local)).toBeGreaterThan(1);
    findInteraction(driver, world)?.run();
    expect(driver.vehicle).toBe(vehicle);
    // The helm in view comes before the vehicle behind.
    driver.board(ferry, new V(0, 0.6, 4.5));
    Object.assign(driver, { yaw: Math.PI, pitch: -0.4 });
    expect(findInteraction(driver, world)?.label).toBe('Sit and steer');
    // The stern moves sideways while the ferry turns.
    const car = world.spawn('test.car', 0, 1, -16);
    for (let spin = 0; spin < 0.4; spin += 0.002) {
      ferry.physicsBody?.setAngvel(new V(0, spin, 0), true);
      world.pass(1 / 60);
    }
    expect([car.speed() > 4, car.canExit()]).toEqual([true, true]);
  },
);
