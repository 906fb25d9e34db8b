import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { STOCK_CHARACTERS } from '#content/characters/characterModels.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { addonPackage } from '#testing/testContent.ts';
import type { CharacterModel } from './characterModel.ts';
import { BUILT_APPLICATION } from './testing/stockCharacters.ts';

/** An addon with two characters: `ann` has a texture beside her file, and `bob` is truncated. */
function peoplePackage() {
  const { casual } = STOCK_CHARACTERS;
  const file = readFileSync(join(BUILT_APPLICATION, casual.url));
  const textured = editGlb(file, (json) => {
    Object.assign(json, { images: [{ uri: 'my%20skin.png' }], textures: [{ source: 0 }] });
    Object.assign((json.materials as object[])[0]!, { emissiveTexture: { index: 0 } });
  });
  const characters = {
    ann: { ...casual, rig: 'humanoid-v1', url: 'ann.glb' },
    bob: { ...casual, url: 'bob.glb' },
  };
  return {
    ...addonPackage('people', 'export default { id: "people", version: "1.0.0", install() {} };', {
      characterModels: 'characters.json',
    }),
    'addons/people/characters.json': JSON.stringify(characters),
    'addons/people/ann.glb': textured,
    'addons/people/my skin.png': readFileSync(join(BUILT_APPLICATION, 'assets/models/palette.png')),
    'addons/people/bob.glb': file.subarray(0, 1000),
  };
}

test("the game draws stock and package characters, and falls back for a package's bad file", async () => {
  const game = await openGame({ files: peoplePackage() });
  const warnings: string[] = [];
  const result = await game.evaluate(({ world, spawn }) => {
    const characters = ['suit', 'ann', 'bob'].map((id, n) => {
      const character = spawn(n * 2, -4, 0);
      character.setCharacterModel(id, true);
      return character;
    });
    const models = characters.map(({ model }) => model as CharacterModel);
    let textures = 0;
    models[1]?.group.traverse((node) => {
      if ((node as { material?: { emissiveMap?: object } }).material?.emissiveMap) textures++;
    });
    const heads = models.map(({ group }) => group.getObjectByName('Head'));
    for (let n = 0; n < 30; n++) world.update(1 / 60);
    const heights = () => heads.map((head) => head?.getWorldPosition(head.position.clone()).y ?? Number.NaN);
    const standing = heights();
    for (const character of characters) character.damage(1000);
    for (let n = 0; n < 180; n++) world.update(1 / 60);
    return {
      keys: models.map(({ controller }) => controller?.key),
      textures,
      drops: heights().map((y, n) => standing[n]! - y > 1),
    };
  });
  expect(result).toEqual({ keys: ['idle', 'idle', undefined], textures: 1, drops: [true, true, true] });

  game.page.on('console', (message) => message.text().includes('Animated') && warnings.push(message.text()));
  await game.page.reload();
  await game.page.waitForFunction(() => '__qv' in globalThis);
  expect(warnings).toEqual([
    expect.stringMatching(/character bob unavailable.*addons\/people\/bob\.glb \(addon:people\)/),
  ]);
});

test('a thousand characters leave no geometry, texture or animation binding behind', async () => {
  const game = await openGame({ files: peoplePackage(), draw: true, size: [64, 36] });
  const { before, during, after, bindings } = await game.evaluate(({ world, stage, player }) => {
    const scene = new (stage.scene.constructor as new () => typeof stage.scene)();
    const camera = stage.camera.clone().clear();
    camera.position.set(0, 1, 8);
    camera.rotation.set(0, 0, 0);
    const memory = () => ({ ...stage.renderer.info.memory });
    let bindings = 0;
    const cycle = (count: number) => {
      const models = Array.from({ length: count }, (_, n) => {
        const id = n % 2 ? 'ann' : 'suit';
        const model = world.presentation.character(1, [], id, player.body) as CharacterModel;
        model.setLook({ shirt: 1, pieces: [{ name: 'cap' }, { name: 'vest' }] });
        model.setHeld('knife');
        scene.add(model.group);
        // Uploads everything, but rasterizes next to nothing.
        model.group.traverse((node) =>
          (node as { geometry?: { setDrawRange(a: number, b: number): void } }).geometry?.setDrawRange(0, 3),
        );
        return model;
      });
      stage.renderer.render(scene, camera);
      const drawn = memory();
      for (const model of models) {
        model.dispose?.();
        bindings += model.controller?.mixer.stats.bindings.total ?? Number.NaN;
      }
      return drawn;
    };
    cycle(2);
    const before = memory();
    const during = Array.from({ length: 10 }, () => cycle(100))[0];
    return { before, during, after: memory(), bindings };
  });
  expect(during?.textures).toBe(before.textures + 100);
  expect({ after, bindings }).toEqual({ after: before, bindings: 0 });
});
