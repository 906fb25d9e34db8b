import { expect, test, vi } from 'vitest';
import { SandboxPreview } from '#client/presentation/visuals/sandboxPreview.ts';
import { toolVisuals } from '#client/presentation/visuals/toolVisuals.ts';
import { toggleNoclip } from '#client/window/services/noclip.ts';
import { walkRoute } from '../routeWalker.ts';
import { buildHouse, HOUSE, previewOf } from './house.ts';
import { createSandbox } from './intentPlayer.ts';

test.each([0, 1, 2, 3])(
  'a house built as the guide says stands where its previews did, %d quarter turns to the left',
  async (turns) => {
    const { me, world } = await createSandbox();
    const visuals = toolVisuals();
    vi.spyOn(world.presentation, 'sandboxVisuals').mockReturnValue(visuals);
    world.scene.add(visuals.preview);
    const tool = new SandboxPreview(world);
    const preview = () => {
      tool.update(me.status());
      return previewOf({ world });
    };
    expect(await buildHouse({ ...me, preview }, turns)).toEqual(HOUSE);
  },
);

test('people climb the stairs of the house to the upper floor', async () => {
  const { me, world } = await createSandbox();
  await buildHouse({ ...me, preview: () => undefined });
  me.standAt(0, 7);
  world.controllers = [];
  const route = [
    { x: 0, y: 0.2, z: 3.9 },
    { x: -0.75, y: 0.2, z: 3.7 },
    { x: -0.75, y: 3.2, z: -1.1 },
    { x: 0.75, y: 3.2, z: -0.9 },
    { x: 0.75, y: 3.2, z: 3.7 },
  ];
  expect(walkRoute({ world, player: me.body() }, route)).toBeUndefined();
});

test('who ends noclip in the house stays on that storey, also at a wall', async () => {
  const { me, world } = await createSandbox();
  await buildHouse({ ...me, preview: () => undefined });
  for (const [x, y, floor] of [
    [0.75, 4, 3.2],
    [1.1, 4, 3.2],
    [0.75, 2.7, 0.2],
  ] as const) {
    toggleNoclip(world);
    me.body().pos.set(x, y, 1);
    toggleNoclip(world);
    expect(me.body().pos.y).toBeCloseTo(floor);
  }
});
