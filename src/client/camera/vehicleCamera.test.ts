import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import type { Kit } from '#simulation/map/kit.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { CameraTestWorld } from './testing/cameraTestWorld.ts';

const post = (kit: Kit, z: number, x = 0): void => void kit.circle(x, z, 0.15, 9, 'metal');
const wall = (kit: Kit, z: number): void => void kit.solid(0, z, 20, 0.2, 0, 0, 9);

/** Where the camera is in each frame until it has come to rest. */
function cameraPath(build: (kit: Kit) => void): V[] {
  const world = new CameraTestWorld(kitMap(build));
  const tank = world.tank();
  tank.heading = Math.PI;
  tank.enter(world.me);
  const camera = new PerspectiveCamera();
  return Array.from({ length: 120 }, () => {
    world.pass(1 / 60);
    world.view.apply(world.me, camera, 1 / 60);
    return new V().copy(camera.position);
  });
}

const cameraBehindTank = (build: (kit: Kit) => void): V => cameraPath(build).at(-1) as V;

it.each<[string, (kit: Kit) => void, number[]]>([
  ['behind it in the open', () => {}, [0, 11]],
  ['beside a lamp post that would split the view', (kit) => post(kit, 6), [1.1, 11]],
  ['in front of a wall', (kit) => wall(kit, 7), [0, 6.6]],
  [
    'in front of an awning on a wall',
    (kit) => {
      wall(kit, 9);
      kit.solid(0, 8, 20, 2, 0, 4.6, 4.7);
    },
    [0, 6.7],
  ],
  [
    'in front of the wall behind a post',
    (kit) => {
      post(kit, 4);
      wall(kit, 9);
    },
    [1.1, 8.6],
  ],
])("a tank's camera comes to rest %s", (_, build, place) => {
  const { x, z } = cameraBehindTank(build);
  expect([x, z]).toEqual(place.map((value) => expect.closeTo(value, 0.5)));
});

it.each([
  ['begins', 1.04, -1.03],
  ['ends', 1.06, 0.96],
])('does not see into a wall beside it that %s just in front of the camera', (_, right, back) => {
  const { x, z } = cameraBehindTank(() => {});
  const aside = cameraBehindTank((kit) => kit.solid(x + right, z + back, 2, 2, 0, 0, 9));
  expect(aside.x).toBeLessThan(x - 0.05);
});

it('does not pass through a post as it steps aside', () => {
  const end = cameraBehindTank(() => {});
  const radius = 0.3;
  const path = cameraPath((kit) => kit.circle(0, end.z, radius, 9, 'metal'));
  const distances = path.map(({ x, z }) => Math.hypot(x, z - end.z));
  expect(Math.min(...distances)).toBeGreaterThan(radius + 0.1);
});
