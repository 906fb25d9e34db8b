import { expect, test } from 'vitest';
import { addonPackage, modePackage, type PackageFiles } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { contentOf } from './contentOf.ts';

async function fingerprint(files?: PackageFiles): Promise<string> {
  const { world, problems } = await createTestWorld({ files });
  problems.splice(0);
  return contentOf(world);
}

const addon = (install: string): PackageFiles =>
  addonPackage('extra', `export default { id: 'extra', version: '1.0.0', install(api) { ${install} } };`);

test('an addon counts in the content that servers and players compare, unless it fails to install', async () => {
  const without = await fingerprint();
  expect(await fingerprint(addon('throw new Error("Unfinished");'))).toBe(without);
  expect(await fingerprint(addon('this.api = api;'))).not.toBe(without);
});

test('a mode that keeps its package API counts, too', async () => {
  const mode = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { static install(api) { this.api = api; } }`;
  expect(await fingerprint(modePackage('extra', mode))).not.toBe(await fingerprint());
});
