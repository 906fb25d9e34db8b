/*
 * Loads compressed models in a browser page and compares the vertex, index and texture figures
 * that come back. One page serves all the tests, so whatever one of them prepares stays in place
 * for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

let opened: Awaited<ReturnType<typeof openSourcePage>>;
beforeAll(async () => {
  opened = await openSourcePage();
  await opened.page.evaluate("import('/src/scene/testing/modelPage.ts')");
});
afterAll(() => opened?.close());

const load = (name: string) => opened.page.evaluate(`models.load('${name}')`);
const prepare = () => opened.page.evaluate('models.prepare()');
const ground = { vertices: 81, indices: 384, texture: 0 };

test.each(['draco', 'meshopt'])('a model compressed with %s loads', async (name) => {
  expect(await load(name)).toEqual(ground);
});

test('compressed textures load once there is a renderer', async () => {
  // Has to run before `prepare`: the transcoder then stays for as long as the page does.
  await expect(load('ktx2')).rejects.toThrow('KTX2');
  await prepare();
  expect(await load('ktx2')).toEqual({ ...ground, texture: 16 });
  // Another renderer changes nothing.
  await prepare();
  expect(await load('ktx2')).toEqual({ ...ground, texture: 16 });
});
