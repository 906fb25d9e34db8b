import { expect, it } from 'vitest';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { V } from '#core/vector.ts';
import { liveObjectEdits } from '#simulation/editing/liveObjectEdits.ts';
import { RuntimeEditor } from '#simulation/editing/runtimeEditor.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import { createFromDefinition } from '../createWorld.ts';

async function prepare(document: MapDocument) {
  const world = await createFromDefinition(documentMapDefinition(document));
  return {
    world,
    activate: () => {},
    dispose: () => world.dispose(),
    preparePatch: liveObjectEdits(world, document),
  };
}

it('edits a map while its world runs: walls stop shots and support characters, until they are undone', async () => {
  const editor = new RuntimeEditor(newMap({ size: 32 }), { authorize: () => true, prepare });
  await editor.initialize();
  const world = editor.runtime?.world;
  if (!world) throw new Error('There is no world');
  const step = () => {
    for (let n = 0; n < 30; n++) world.simulate(1 / 60);
  };
  const eastward = () => world.rayStatic(new V(-10, 1, 0), new V(1, 0, 0), 20)?.t;
  step();
  expect(eastward()).toBeUndefined();

  await editor.execute({
    action: 'spawn',
    object: { id: 'wall', type: 'block', position: [0, 1, 0], size: [2, 2, 8], yaw: 0, color: 0xffffff },
  });
  expect(editor.runtime?.world).toBe(world);
  step();
  expect(eastward()).toBeCloseTo(9);
  expect(world.groundHeight(0, 0, 2)).toBeCloseTo(2);

  await editor.history('undo');
  step();
  expect(editor.runtime?.world).toBe(world);
  expect(eastward()).toBeUndefined();
  expect(world.groundHeight(0, 0, 2)).toBeCloseTo(0);
  editor.dispose();
});
