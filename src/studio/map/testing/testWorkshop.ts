// A Map Workshop for Node tests: real worlds and scene graphs on a stage that draws nothing.
import { resolve } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { input } from '#client/input/deviceInput.ts';
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { testStage } from '#client/presentation/testing/testStage.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { type ContentOptions, installContent } from '#testing/testContent.ts';
import { createWorkshop } from '../createWorkshop.ts';
import { start } from '../editing/projectFiles.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

/** Call it in a test or `beforeEach`: it is disposed when the test ends. */
export async function testWorkshop(options: ContentOptions = {}): Promise<MapWorkshop> {
  const content = installContent(options);
  onTestFinished(content.remove);
  onTestFinished(readAssetsFrom(resolve(import.meta.dirname, '../../../../dist'), [content.folder]));
  await loadInstalledPackages(packagesOnDisk(content.folder), () => {});
  await loadModes();
  const models = vi.spyOn(characterLibrary, 'load').mockResolvedValue();
  const workshop = createWorkshop(testStage());
  onTestFinished(() => {
    workshop.editor.dispose();
    models.mockRestore();
    input.reset();
    input.lockless = false;
  });
  await start(workshop);
  return workshop;
}
