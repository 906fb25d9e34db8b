import { expect, test } from 'vitest';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { addonPackage } from '#testing/testContent.ts';

const ADDON = `export default {
  id: 'kit', version: '1.0.0',
  provides: { objectModels: ['kit.whole', 'kit.torn'], objects: ['kit.whole', 'kit.torn'] },
  install(api) {
    for (const name of ['whole', 'torn']) {
      api.objectModels.define('kit.' + name, { apiVersion: 1, url: new URL(name + '.glb', import.meta.url).href });
      api.objects.define('kit.' + name, { label: name, size: [1, 1, 1], color: 0, model: 'kit.' + name });
    }
  },
};`;

test("a package's object is drawn with its model; a broken file costs one warning and leaves a plain shape", async () => {
  const file = await glbOf({ geometry: box(1, 1, 1), material: { name: 'package-paint' } });
  const files = {
    ...addonPackage('kit', ADDON),
    'addons/kit/whole.glb': file,
    'addons/kit/torn.glb': file.slice(0, 99),
  };
  const game = await openGame({ files });
  await game.play();
  const counts = await game.evaluate(({ services, stage }) =>
    ['kit.whole', 'kit.torn'].map((id, n) => {
      services.objects.create(id, { position: [n * 2, 1, -4] });
      const meshes = stage.scene.getObjectsByProperty('isMesh', true) as unknown as {
        material: { name: string };
      }[];
      return [
        services.objects.all().length,
        meshes.filter(({ material }) => material.name === 'package-paint').length,
      ];
    }),
  );
  expect(counts).toEqual([
    [1, 1],
    [2, 1],
  ]);
  await game.step();
  const warnings = (await game.page.consoleMessages()).map((message) => message.text());
  expect(warnings.filter((text) => text.includes('.glb'))).toEqual([
    expect.stringMatching(/^Package kit: .*torn\.glb/),
  ]);
});
