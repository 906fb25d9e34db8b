import { expect, test } from 'vitest';
import { yawFromDir } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { openGround } from '../testing/openGround.ts';
import type { Vehicle } from './vehicle.ts';

/** Metres from the middle of the map to the edge of the slope on which the vehicle stands. */
const SLOPE_EDGE = 6;

/** A vehicle in the middle of a plain, with a player or an NPC at its gun. */
async function gunnery(type: string, [slopeX = 0, slopeZ = 0]: readonly number[] = [], isPlayer = true) {
  const heightAt = (x: number, z: number): number =>
    Math.max(Math.abs(x), Math.abs(z)) < SLOPE_EDGE ? x * slopeX + z * slopeZ : 0;
  const world = await openGround({ physics: false, map: kitMap(() => {}, { heightAt, size: 100 }) });
  const vehicle = world.spawn<Vehicle & { turretYaw: number; barrelPitch: number }>(type);
  while (!vehicle.freeSeat()?.weapons.length) world.crew(vehicle);
  const gunner = world.crew(vehicle);
  if (isPlayer) world.setPlayer(gunner, { update() {} });
  const { height } = vehicle.seats[gunner.vseat!]!.def.camera;
  /** Turns the view of the camera above the vehicle until the crosshair is on a point. */
  const aimAt = (point: Vector3Like): void => {
    const { x, y, z } = new V().copy(point).sub(vehicle.pos);
    gunner.yaw = yawFromDir(x, z);
    gunner.pitch = Math.atan2(y - height, Math.hypot(x, z));
    gunner.aimPoint?.copy(point);
  };
  return { world, vehicle, gunner, aimAt };
}

test.each([
  ['tank', [0, 0], [20, 30, 40, 60, 90, 350, 500, 840]],
  ['tank', [0.1, -0.1], [20, 90]],
  ['test.tank', [0, 0], [20, 90]],
])('the shells of a %s on a slope of %j land under the crosshair', async (type, slope, distances) => {
  const { world, gunner, aimAt } = await gunnery(type, slope);
  const hits: V[] = [];
  world.events.on('explosion', ({ pos }) => hits.push(pos));
  for (const distance of distances) {
    const target = new V(0.6 * distance, 0, 0.8 * distance);
    aimAt(target);
    world.pass(4);
    gunner.input.fire = true;
    world.pass(1 / 60);
    gunner.input.fire = false;
    while (world.ordnance.list.length > 0) world.pass(1 / 60);
    expect(hits.pop()?.distanceTo(target), `at ${distance} m`).toBeLessThan(0.5);
  }
});

test.each([0.2, 1.6, 3])(
  'a click right after a turn by %d rad hits what the crosshair is on',
  async (turn) => {
    const { world, gunner, aimAt } = await gunnery('tank');
    const hits: V[] = [];
    world.events.on('explosion', ({ pos }) => hits.push(pos));
    const target = new V(60 * Math.sin(turn), 0, 60 * Math.cos(turn));
    aimAt(target);
    gunner.input.fire = true;
    world.pass(1 / 60);
    gunner.input.fire = false;
    world.pass(8);
    expect(hits.map((hit) => hit.distanceTo(target) < 0.5)).toEqual([true]);
  },
);

test('a click at what the barrel has not reached in time is forgotten', async () => {
  const { world, vehicle, gunner, aimAt } = await gunnery('tank');
  const shots: V[] = [];
  world.events.on('vehicleShot', ({ pos }) => shots.push(pos));
  gunner.input.fire = true;
  for (let turn = 1; turn < 300; turn++) {
    const { turretYaw } = vehicle;
    aimAt(new V(60 * Math.sin(turretYaw + 1), 0, 60 * Math.cos(turretYaw + 1)));
    world.pass(1 / 60);
    gunner.input.fire = false;
  }
  world.pass(3);
  expect(shots).toEqual([]);
});

test('a cannon is raised for the sky as for what is 300 m away', async () => {
  const { world, vehicle, aimAt } = await gunnery('tank');
  const pitches = [300, 900].map((distance) => {
    aimAt(new V(0, 2, distance));
    world.pass(2);
    return vehicle.barrelPitch;
  });
  expect(pitches[1]).toBeCloseTo(pitches[0]!, 2);
});

test("an armoured car's gun points at the crosshair", async () => {
  const { world, vehicle, gunner, aimAt } = await gunnery('test.apc');
  const { weapons } = vehicle.seats[gunner.vseat!]!;
  for (const distance of [8, 20, 90]) {
    const target = new V(0.6 * distance, 1, 0.8 * distance);
    aimAt(target);
    world.pass(2);
    const muzzle = vehicle.muzzle(weapons[0]!, new V());
    const direction = vehicle.fireDirection(vehicle.seats[1]!, weapons[0]!, muzzle, new V());
    const miss = target.sub(muzzle).cross(direction).length();
    expect(miss, `at ${distance} m`).toBeLessThan(0.1);
  }
});

test('a tank on a slope points its cannon along the view of an NPC driver', async () => {
  const { world, vehicle, gunner } = await gunnery('tank', [0.1, -0.1], false);
  Object.assign(gunner, { yaw: 1, pitch: 0.05 });
  world.pass(3);
  const direction = vehicle.fireDirection(vehicle.seats[0]!, vehicle.seats[0]!.weapons[0]!, new V(), new V());
  expect(direction.angleTo(gunner.lookDir(new V()))).toBeLessThan(0.01);
});

test.each([
  [40, 130],
  [100, 500],
])("a player's rockets hit what the crosshair is on, from %d m up and %d m away", async (y, z) => {
  const world = await openGround({ physics: false });
  const heli = world.spawn('heli', 0, y);
  const pilot = world.crew(heli, { fire: true });
  world.setPlayer(pilot, { update() {} });
  const target = new V(0, 0, z);
  pilot.aimPoint?.copy(target);
  const hits: V[] = [];
  world.events.on('explosion', ({ pos }) => hits.push(pos));
  world.pass(1 / 60);
  pilot.input.fire = false;
  while (hits.length === 0 && world.time < 15) world.pass(1 / 60);
  expect(hits[0]?.distanceTo(target)).toBeLessThan(0.5);
});
