import { expect, test } from 'vitest';
import { addonPackage, modePackage, type PackageFiles } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { contentOf } from './contentOf.ts';

async function fingerprint(files?: PackageFiles): Promise<string> {
  const { problems } = await createTestWorld({ files });
  problems.splice(0);
  return contentOf();
}

const map = (fields: string): PackageFiles => ({
  'maps/yard/manifest.json': '{ "id": "yard", "version": "1.0.0", "entry": "index.js" }',
  'maps/yard/index.js': `import flat from '../flat/flat.js'; export default { ...flat, id: 'yard', ${fields} };`,
});

const addon = (install: string): PackageFiles =>
  addonPackage('extra', `export default { id: 'extra', version: '1.0.0', install(api) { ${install} } };`);

test('an addon counts in the content that servers and players compare, unless it fails to install', async () => {
  const without = await fingerprint();
  expect(await fingerprint(addon('throw new Error("Unfinished");'))).toBe(without);
  expect(await fingerprint(addon('this.api = api;'))).not.toBe(without);
});

test('the same files are the same content, wherever they lie and whatever they hold', async () => {
  const mode = `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    class Hud extends ModeHud { static css = \`.logo { background: url(\${new URL('logo.png', import.meta.url)}) }\`; }
    export default class extends GameMode {
      static Hud = Hud;
      static seed = Math.random();
      static tower = { mode: this };
      static install(api) { this.api = api; }
    }`;
  const cyclic = 'get mapDocument() { const owner = {}; return Object.assign(owner, { owner }); }';
  const files = { ...modePackage('extra', mode), ...map(cyclic) };
  expect(await fingerprint(files)).toBe(await fingerprint(files));
});

test.each(['seed: Math.random()', 'huts: [{ x: Math.random() }]'])(
  'a map that comes out differently each time is other content: %s',
  async (fields) => expect(await fingerprint(map(fields))).not.toBe(await fingerprint(map(fields))),
);
