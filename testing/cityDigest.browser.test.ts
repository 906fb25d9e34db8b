import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { openSourcePage } from './browser/sourcePage.ts';
import { cityDigest } from './cityDigest.ts';

test('a window builds the city that a server does', async ({ onTestFinished }) => {
  onTestFinished(readAssetsFrom(resolve(import.meta.dirname, '../dist')));
  const { page, close } = await openSourcePage();
  onTestFinished(close);
  const drawn = await page.evaluate(`(async () => {
    const { Scene } = await import('/src/scene/three.ts');
    const { cityDigest } = await import('/testing/cityDigest.ts');
    return cityDigest(new Scene());
  })()`);
  const headless = await cityDigest();
  expect(headless.solids).toBeGreaterThan(1000);
  expect(drawn).toEqual(headless);
});
