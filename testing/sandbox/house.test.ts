import { expect, test, vi } from 'vitest';
import { SandboxPreview } from '#client/presentation/visuals/sandboxPreview.ts';
import { toolVisuals } from '#client/presentation/visuals/toolVisuals.ts';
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
