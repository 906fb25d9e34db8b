import { expect, it } from 'vitest';
import { PerspectiveCamera } from '#scene/three.ts';
import type { Kit } from '#simulation/map/kit.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { CameraTestWorld } from './testing/cameraTestWorld.ts';

const post = (kit: Kit, z: number, x = 0): void => void kit.circle(x, z, 0.15, 9, 'metal');
const wall = (kit: Kit, z: number): void => void kit.solid(0, z, 20, 0.2, 0, 0, 9);

it.each<[string, (kit: Kit) => void, number]>([
  ['at its distance in the open', () => {}, 11],
  ['there with a lamp post on the way', (kit) => post(kit, 6), 11],
  ['in front of a wall', (kit) => wall(kit, 7), 6.6],
  [
    'in front of the wall behind a post',
    (kit) => {
      post(kit, 4);
      wall(kit, 9);
    },
    8.6,
  ],
  ['in front of a post that would split its view', (kit) => post(kit, 10.5), 10],
])("a tank's camera comes to rest %s", (_, build, distance) => {
  const world = new CameraTestWorld(kitMap(build));
  const tank = world.tank();
  tank.heading = Math.PI;
  tank.enter(world.me);
  const camera = new PerspectiveCamera();
  for (let frame = 0; frame < 120; frame++) {
    world.pass(1 / 60);
    world.view.apply(world.me, camera, 1 / 60);
  }
  expect(camera.position.z).toBeCloseTo(distance, 0);
});
