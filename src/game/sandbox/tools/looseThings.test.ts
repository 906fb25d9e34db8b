import { expect, test } from 'vitest';
import { createSandbox } from '#testing/sandbox/intentPlayer.ts';

test('wheels that are placed behind each other stand on the ground, not on the one in front', async () => {
  const { me } = await createSandbox();
  me.select('object:fixtures.wheel');
  for (const z of [-3.4, -4.6, -5.8]) me.clickAt([0, 0, z]);
  me.wait(0.5);
  const heights = me.survey().objects.map(({ position }) => position[1]);
  expect(heights).toEqual([0.36, 0.36, 0.36].map((height) => expect.closeTo(height, 1)));
});

test('a wheel that rolls away comes to rest', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.wheel');
  me.clickAt([0, 0, -5]);
  me.wait(0.5);
  const [wheel] = world.objects.records.values();
  wheel?.body?.setLinvel({ x: 0, y: 0, z: -3 }, true);
  me.wait(20);
  expect(wheel?.position[2]).toBeLessThan(-7);
  expect(wheel?.body?.isSleeping()).toBe(true);
});
