import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { openStudioShell } from '#testing/browser/openStudioShell.ts';
import { courtyardMap } from '#testing/source/courtyardMap.ts';

test('a Studio page saves, opens, imports and exports through its bridge, and keeps unsaved work', async () => {
  const { page, folder, dialogs, closeWindow } = await openStudioShell();
  const text = serializeDocument(newMap());
  const path = join(folder, 'Härbour.zbm');
  const save = () => page.evaluate((text) => zembrickStudio?.save(text), text);

  dialogs.answer(path, path);
  expect(await save()).toEqual({ name: 'Härbour.zbm' });
  expect(await save()).toEqual({ name: 'Härbour.zbm' });
  expect(readFileSync(path, 'utf8')).toBe(text);
  expect(await page.evaluate(() => zembrickStudio?.open())).toEqual({ text, name: 'Härbour.zbm' });
  await expect(page.evaluate(() => zembrickStudio?.save('{}'))).rejects.toThrow('header');

  // A large text takes another route, and a later request must not overtake it.
  const large = serializeDocument(newMap({ label: '"Härbour" 🚢', size: 64 })).padEnd(200_000);
  await page.evaluate(
    (text) => Promise.all([zembrickStudio?.save(text), zembrickStudio?.newDocument()]),
    large,
  );
  dialogs.answer(path);
  expect((await page.evaluate(() => zembrickStudio?.open()))?.text).toBe(large);
  await page.evaluate(() => zembrickStudio?.acceptOpen());

  const bsp = join(folder, 'court.bsp');
  writeFileSync(bsp, courtyardMap());
  dialogs.answer(bsp);
  expect(await page.evaluate(() => zembrickStudio?.importBsp())).toMatchObject({ name: 'court.zbm' });

  dialogs.answer(folder);
  const project = JSON.stringify(logicExample('scoring'));
  await page.evaluate((project) => zembrickStudio?.logicExport(project), project);
  expect(readdirSync(join(folder, logicExample('scoring').id))).toContain('manifest.json');

  // A reloaded page has no save destination.
  await Promise.all([page.waitForEvent('load'), page.keyboard.press('F5')]);
  dialogs.answer(undefined);
  expect(await save()).toBeUndefined();

  page.once('dialog', (dialog) => dialog.accept());
  expect(await page.evaluate(() => confirm('Sure?'))).toBe(true);

  await page.evaluate(() => zembrickStudio?.dirty(true));
  await page.keyboard.press('a');
  dialogs.answer('Discard and close');
  await Promise.all([page.waitForEvent('close'), closeWindow()]);
  expect(dialogs.shown.at(-1)?.message).toBe('This Studio project has unsaved changes.');
});
