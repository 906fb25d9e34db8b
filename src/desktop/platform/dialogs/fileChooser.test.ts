import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { FileChooser } from './fileChooser.ts';

test('neither a link to itself nor an impossible name is an error', async () => {
  const folder = temporaryFolder({ 'notes.txt': '' });
  mkdirSync(join(folder, 'maps'));
  symlinkSync('loop', join(folder, 'loop'));
  const filter = { name: 'Zembrick map', extensions: ['zbm'] };
  const suggested = join(folder, 'Untitled.zbm');
  const chooser = new FileChooser({ kind: 'save', title: 'Save Zembrick map', filter, suggested });
  const { reply } = (await chooser.handleRequest({ list: folder })) as { reply: object };
  expect(reply).toMatchObject({ folders: ['maps'] });
  expect(reply).not.toHaveProperty('problem');
  // Writing the file then fails with the system's message.
  for (const choose of ['x'.repeat(300), 'notes.txt/inside']) {
    const result = join(folder, `${choose}.zbm`);
    expect(await chooser.handleRequest({ choose, inside: folder })).toEqual({ result });
  }
});
