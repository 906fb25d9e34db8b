// Only a browser decodes a model's textures; this model embeds its image as a data URL.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';
import { box, glbOf } from './testing/glbFile.ts';

const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

let opened: Awaited<ReturnType<typeof openSourcePage>>;
beforeAll(async () => {
  opened = await openSourcePage();
});
afterAll(() => opened?.close());

test('copies share the textures, which go with a released preview', async () => {
  const file = await glbOf({ geometry: box(1, 1, 1), material: { name: 'paint', texture: PIXEL } });
  const seen = await opened.page.evaluate(`(async () => {
    const { WEAPON_MODELS } = await import('/src/content/stock/weaponModels.ts');
    const { loadWeaponModel, releasePreviewWeaponModel, weaponModel } = await import('/src/scene/weaponModels.ts');
    const id = 'studio-preview-guns.box';
    const url = URL.createObjectURL(new Blob([Uint8Array.from(${JSON.stringify([...file])})]));
    WEAPON_MODELS[id] = { apiVersion: 1, url, scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] };
    await loadWeaponModel(id);
    const mapOf = () => weaponModel(id).getObjectsByProperty('isMesh', true)[0].material.map;
    const map = mapOf();
    let freed = 0;
    map.addEventListener('dispose', () => freed++);
    const seen = { width: map.image.width, shared: mapOf() === map, before: freed };
    releasePreviewWeaponModel(id);
    return { ...seen, after: freed };
  })()`);
  expect(seen).toEqual({ width: 1, shared: true, before: 0, after: 1 });
});
