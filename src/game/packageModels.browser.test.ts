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

async function kitFiles() {
  const file = await glbOf({ geometry: box(1, 1, 1), material: { name: 'package-paint' } });
  return {
    ...addonPackage('kit', ADDON),
    'addons/kit/whole.glb': file,
    'addons/kit/torn.glb': file.slice(0, 99),
  };
}

test("a package's object is drawn with its model; a broken file costs one warning and leaves a plain shape", async () => {
  const game = await openGame({ files: await kitFiles() });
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

test('a door is drawn with its model and swings it; with a broken file it keeps a plain leaf', async () => {
  const game = await openGame({ files: await kitFiles() });
  await game.play();
  const [whole, torn] = await game.evaluate(({ world, V }) =>
    ['kit.whole', 'kit.torn'].map((model, n) => {
      const shape = { label: 'Door', yaw: 0, color: 0x884422, model, modelScale: 2 };
      const door = world.doors.create({
        id: `door${n}`,
        type: 'door',
        position: [n * 4, 1, -4],
        size: [1, 2, 0.1],
        ...shape,
      });
      const mesh = door.group.getObjectByProperty('isMesh', true);
      const closed = mesh?.getWorldPosition(new V()) ?? new V();
      world.doors.setOpen(door.id, true);
      for (let step = 0; step < 120; step++) world.update(1 / 60);
      return {
        material: (mesh as unknown as { material: { name: string } }).material.name,
        scale: Math.round(mesh?.getWorldScale(new V()).y ?? 0),
        swung: (mesh?.getWorldPosition(new V()).distanceTo(closed) ?? 0) > 0.5,
      };
    }),
  );
  expect(whole).toEqual({ material: 'package-paint', scale: 2, swung: true });
  expect(torn).toEqual({ material: '', scale: 1, swung: true });
});

test('the game starts on a map whose prop has a broken model, and names its file', async () => {
  const footprint = [{ x0: -1, x1: 1, z0: -0.5, z1: 0.5, ranges: [[0, 1]] }];
  const creator = { label: 'Bench', size: [2, 1, 1], offset: [0, 0, 0], footprint };
  const assets = { bench: { type: 'model', url: 'bench.glb', creator } };
  const game = await openGame({
    files: {
      'assetpacks/garden/manifest.json': '{ "id": "garden", "version": "1.0.0", "entry": "index.js" }',
      'assetpacks/garden/index.js': `export default ${JSON.stringify({ assets })};`,
      'assetpacks/garden/bench.glb': 'torn',
    },
    mapData: { objects: [{ type: 'prop', position: [0, 0.5, -4], size: [2, 1, 1], asset: 'garden:bench' }] },
  });
  await game.play();
  const solids = await game.evaluate(({ world }) => world.map.solidsAt(0, -4).map(({ maxY }) => maxY));
  expect(solids).toEqual([1]);
  const warnings = (await game.page.consoleMessages()).map((message) => message.text());
  const problem = 'assets:garden (assetpacks/garden): Asset garden:bench: assetpacks/garden/bench.glb: ';
  expect(warnings.filter((text) => text.startsWith(problem))).toHaveLength(1);
});
