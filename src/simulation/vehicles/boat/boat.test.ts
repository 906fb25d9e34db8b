import { expect, it, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { sweep } from '../../combat/projectiles/sweep.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { openGround } from '../testing/openGround.ts';
import type { Boat } from './boat.ts';

it.each([true, false])('sinks with its dead, while the living swim (physics: %s)', async (physics) => {
  const world = await openGround({ physics, sea: true });
  const boat = world.spawn<Boat>('rowboat');
  const dead = world.crew(boat);
  dead.die();
  const living = world.crew(boat);
  const dispose = vi.spyOn(dead, 'dispose');
  world.pass(3);
  expect(Math.abs(boat.pos.y + 0.32 - world.waveHeight(boat.x, boat.z))).toBeLessThan(0.4);
  boat.damage(150);
  expect([boat.hp, boat.alive, living.state, boat.driver]).toEqual([0, false, 'swim', undefined]);
  world.pass(1);
  expect(boat.pos.y).toBeGreaterThan(-1.5);
  world.pass(5.9);
  expect([boat.pos.y < -5, boat.removed]).toEqual([true, false]);
  world.pass(0.2);
  expect([world.boats.length, boat.physicsBody, dispose.mock.calls.length]).toEqual([0, undefined, 1]);
});

it('sinks slowly, however high it floats', async () => {
  const world = await openGround({ sea: true });
  const boat = world.spawn<Boat>(world.defineVehicle('barge', 'motorboat', { floatOffset: 0.4 }));
  world.pass(3);
  boat.sink();
  world.pass(1);
  expect(boat.pos.y).toBeGreaterThan(-0.8);
});

it('with endless health survives endless damage', async () => {
  const boat = (await openGround({ sea: true })).spawn<Boat>('rowboat');
  boat.hp = Infinity;
  boat.damage(Infinity);
  expect(boat.hp).toBe(Infinity);
});

it.each([null, {}, { length: 0, width: 0 }])('floats without rocking if its waves are %o', async (wave) => {
  const world = await openGround({ sea: true });
  const boat = world.spawn<Boat>(world.defineVehicle('raft', 'motorboat', { wave }));
  world.pass(1);
  expect(Math.abs(boat.pos.y)).toBeLessThan(1);
});

it('falls as ever if it is shot in the air', async () => {
  const world = await openGround({ sea: true });
  const boat = world.spawn<Boat>('rowboat');
  world.pass(0.1);
  boat.physicsBody?.setTranslation(new V(0, 10, 0), true);
  boat.sink();
  world.pass(1);
  expect(boat.pos.y).toBeLessThan(6);
});

it('coasts without a helmsman, and steers the other way astern', async () => {
  const world = await openGround({ physics: false, sea: true });
  const boat = world.spawn<Boat>('rowboat');
  boat.speed = -3;
  boat.drive(0, 1);
  world.pass(1);
  expect([boat.speed, boat.heading]).toEqual([
    expect.closeTo(-3 * Math.exp(-0.6), 1),
    expect.closeTo(-0.9 / 60),
  ]);
});

it('can be landed on and climbed into within reach, and is pushed off posts', async () => {
  const world = await openGround({ physics: false, sea: true });
  const boat = world.spawn<Boat>('rowboat', 0, 0, 0, Math.PI / 2);
  const at = (x: number, y: number, z: number): V => boat.toWorld(new V(x, y, z), new V());
  expect(boat.landingSpot(at(1.1, 0, 3.8))).toEqual(new V(0.85, 0.2, 3.1));
  expect(boat.climbSpot(at(-3.1, -1, 0))?.x).toBe(-0.85);
  expect(boat.climbSpot(at(0, -1, 4.8))?.z, 'for a swimmer whom the bow keeps away').toBe(3.1);
  expect([boat.landingSpot(at(0, -0.6, 0)), boat.climbSpot(at(3.2, 0, 0))]).toEqual([undefined, undefined]);
  boat.speed = 4;
  boat.pushFromCircle(5, 0, 1);
  expect([boat.x, boat.z, boat.speed]).toEqual([expect.closeTo(-0.45), expect.closeTo(0), 2]);
});

it.each([true, false])('catches a passenger who jumps, also in waves (physics: %s)', async (physics) => {
  const world = await openGround({ physics, sea: true });
  const boat = world.spawn<Boat>('rowboat');
  world.crew(boat, { moveY: 1 });
  const passenger = world.character();
  passenger.board(boat, new V(0, 0.2, -1));
  for (let jumps = 0; jumps < 8; jumps++) {
    world.pass(1);
    expect([passenger.jump(), passenger.state]).toEqual([true, 'air']);
    world.pass(1.2);
    expect(passenger.state).toBe('deck');
  }
});

it.each([
  ['of the usual size', {}],
  ['25 m long', { hitBoxes: [{ x: 0, y: 0.8, z: 1.4, w: 8.8, h: 3.2, l: 25 }] }],
])('turns back when it was overturned: %s', async (_, changes) => {
  const world = await openGround({ physics: true, sea: true });
  const boat = world.spawn<Boat>(world.defineVehicle('overturned', 'rowboat', changes));
  world.pass(0.1);
  boat.physicsBody?.setRotation({ x: 0, y: 0, z: 1, w: 0 }, true);
  world.pass(8);
  expect(new V(0, 1, 0).applyQuaternion(boat.group.quaternion).y).toBeGreaterThan(0.9);
});

it('is in the way of swimmers, but not of people above it, and no longer when it sinks', async () => {
  const world = await openGround({ physics: false, sea: true });
  const boat = world.rowboat();
  const pushed = (y: number, z = 0): number[] => {
    const point = boat.toWorld(new V(0.2, y, z), new V());
    boat.pushOut(point);
    const end = boat.toLocal(point, new V());
    return [end.x, end.z].map((part) => Math.round(part * 100) / 100 + 0);
  };
  const bow = boat.type.hull.maxZ;
  expect([pushed(0.3), pushed(1.1), pushed(0.3, bow + 0.25)]).toEqual([
    [1.7, 0],
    [0.2, 0],
    [0.3, bow + 0.35],
  ]);
  boat.sink();
  expect(pushed(0.3)).toEqual([0.2, 0]);
});

const SHIP_HULL = { minX: -2.7, maxX: 2.7, minY: -0.5, maxY: 2, minZ: -7, maxZ: 8.7 };

it("swimmers and shots don't pass through the bow of a large boat", async () => {
  const world = await openGround({ physics: false, sea: true });
  const boat = world.spawn<Boat>(world.defineVehicle('ship', 'motorboat', { hull: SHIP_HULL }));
  const swimmer = new V(2, 0, 7.5);
  world.pushOut(swimmer);
  expect(swimmer.x).toBeGreaterThan(2.7);
  const shooter = world.character(20, 7.5);
  expect(world.hitscan(new V(20, 1, 7.5), new V(-1, 0, 0), 40, shooter).boat).toBe(boat);
  const ignored = { owner: shooter, craft: undefined };
  expect(sweep(world, new V(20, 1, 7.5), new V(-40, 0, 0), 1, ignored)?.boat).toBe(boat);

  const [gunner, target] = [world.character(), world.character()];
  gunner.board(boat, new V(0, 0.2, -4));
  target.board(boat, new V(0, 0.2, 4));
  world.pass(0.1);
  const from = gunner.eyeWorld(new V());
  const aim = new V(0, 0.8, 0).add(target.pos).sub(from);
  const hit = world.hitscan(from, aim.clone().normalize(), 40, gunner);
  expect(hit.character, 'between the sides').toBe(target);
  expect(sweep(world, from, aim, 1.2, { ...ignored, owner: gunner })?.character).toBe(target);
});

it.each([{ deck: { minX: -2.1, maxX: 2.1, minZ: -5.2, maxZ: 5.7 } }, { hull: SHIP_HULL }])(
  'whoever jumps near the bow of a large boat lands on its deck again: %j',
  async (size) => {
    const world = await openGround({ physics: false, sea: true });
    const boat = world.spawn<Boat>(world.defineVehicle('ship', 'motorboat', size));
    const passenger = world.character();
    passenger.board(boat, new V(2, 0.2, 5.5));
    passenger.jump();
    world.pass(1.5);
    expect(passenger.state).toBe('deck');
  },
);

/** The waterline is at z = 0. */
const beach = () => kitMap(() => {}, { size: 60, heightAt: (_x: number, z: number) => 0.1 * z, ocean: true });

it.each(['rowboat', 'test.motorboat'])('a beached %s comes off in reverse', async (type) => {
  const world = await openGround({ map: beach() });
  const boat = world.spawn<Boat>(type, 0, 0, -20);
  const { input } = world.crew(boat, { moveY: 1 });
  world.pass(15);
  const { z } = boat;
  input.moveY = 0;
  world.pass(3);
  expect([z > 0, boat.z]).toEqual([true, expect.closeTo(z, 1)]);
  input.moveY = -1;
  world.pass(20);
  expect(boat.z).toBeLessThan(-15);
});

it('a boat that lies far from the water stays there', async () => {
  const world = await openGround({ map: beach() });
  const boat = world.spawn<Boat>('rowboat', 0, 0, -20);
  world.crew(boat, { moveY: -1 });
  world.pass(0.1);
  boat.physicsBody?.setTranslation(new V(0, 4.5, 40), true);
  world.pass(2);
  const { z } = boat;
  world.pass(3);
  expect([z > 35, boat.z]).toEqual([true, expect.closeTo(z, 1)]);
});

it('a rowboat stops at a jetty', async () => {
  const map = kitMap((kit) => kit.platform(0, 12, 20, 3, 0, 0.4), {
    size: 60,
    heightAt: () => -5,
    ocean: true,
  });
  const world = await openGround({ map });
  const boat = world.spawn<Boat>('rowboat');
  world.crew(boat, { moveY: 1 });
  world.pass(15);
  expect(boat.z).toBeLessThan(10.5);
});

it("every round has the map's boats, and clearing it frees them", async () => {
  const world = await openGround({ sea: true });
  world.map.boatSpots.push({ x: 3, z: 4, heading: 1 });
  world.modes = { empty: class extends GameMode {} };
  world.reset({ mode: 'empty' });
  world.pass(0.1);
  const [first] = world.boats;
  world.reset({ mode: 'empty' });
  expect([first?.removed, first?.physicsBody, first?.group.parent]).toEqual([true, undefined, null]);
  expect(world.boats.map(({ typeId, x, heading }) => [typeId, x, heading])).toEqual([['rowboat', 3, 1]]);
});
