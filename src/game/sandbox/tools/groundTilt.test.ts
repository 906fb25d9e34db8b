import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { createSandbox } from '#testing/sandbox/intentPlayer.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';
import { entryTilt } from './groundTilt.ts';

test('loose things stand flat on a ramp, also for clients, whose physics lacks it', async () => {
  const { world } = await createSandbox();
  const ramp = world.objectDefinitions.get('fixtures.ramp');
  const [width, height, run] = ramp.size;
  world.objects.create(ramp, { position: [0, height / 2, 0] });
  world.simulate(1 / 60);
  const slope = Math.atan(height / run);
  const tiltOf = (id: string, x: number, y: number, z: number): number => {
    const up = new V(0, 1, 0);
    return up
      .clone()
      .applyQuaternion(entryTilt(world, spawnRegistry.get(id) as SpawnEntry, new V(x, y, z)))
      .angleTo(up);
  };
  const tilts = () => [
    tiltOf('object:fixtures.table', 0, height / 2 + 0.05, 0),
    tiltOf('prop:barrel', width / 2 - 0.2, height / 2, 0.07),
    tiltOf('prop:barrel', 0, height * 0.7, -run * 0.2),
    tiltOf('object:fixtures.table', 0, 0, run),
    tiltOf('object:fixtures.wall', 0, height / 2, 0),
    tiltOf('npc:civilian', 0, height / 2, 0),
  ];
  const expected = [slope, slope, slope, 0, 0, 0].map((angle) => expect.closeTo(angle, 1));
  expect(tilts()).toEqual(expected);
  Object.assign(world, { physics: undefined });
  expect(tilts()).toEqual(expected);
});
