// The whole way of a character: from its model file through the workshop and the exported addon into the game.
import { expect, it, onTestFinished, vi } from 'vitest';
import { CharacterLibrary, characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { RenderedCharacter } from '#client/models/characters/testing/animatedCharacter.ts';
import { exportNpcFiles } from '#content/projects/npcs/exportNpcs.ts';
import { bundledPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { importBuffer } from './editing/model.ts';
import { NpcWorkshop } from './npcWorkshop.ts';
import { armedGuard } from './testing/armedGuard.ts';

async function importGuard(clip?: string): Promise<NpcWorkshop> {
  vi.stubGlobal('zembrickStudio', { dirty() {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  const workshop = new NpcWorkshop();
  await importBuffer(workshop, new Uint8Array(await armedGuard(clip)).buffer, 'guard.glb');
  return workshop;
}

it('an armed character stands on the ground, as tall as the player without its weapons', async () => {
  const { project, inspection } = await importGuard();
  expect(inspection).toMatchObject({ ok: true, warnings: [] });
  const pack = exportNpcFiles({ ...project, packageConfigured: true });
  await createTestWorld({ files: bundledPackage(pack) });
  const installed = new CharacterLibrary();
  await installed.load();
  const id = 'my-npcs.character.model';
  const model = installed.models.get(id);
  if (model) characterLibrary.models.set(id, model);
  onTestFinished(() => void characterLibrary.models.delete(id));

  const guard = new RenderedCharacter(undefined, 0, 0, id).act(0.5);
  const heights = (joint: 'Head' | 'FootL') => guard.vertices(joint).map(({ y }) => y);
  expect(Math.min(...heights('FootL'))).toBeCloseTo(0, 1);
  expect(Math.max(...heights('Head'))).toBeCloseTo(1.95, 1);
});

it('says that a character without an idle clip stands in its rest pose', async () => {
  const { inspection } = await importGuard('Backflip');
  expect(inspection).toMatchObject({ ok: true, warnings: [expect.stringMatching(/rest pose/)] });
});
