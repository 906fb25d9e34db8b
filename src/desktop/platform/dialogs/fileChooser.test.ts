/*
 * Drives `FileChooser` without a page: each test builds one over temporary folders and mostly
 * sends it the requests that a dialog page would send. An answer with `reply` keeps the dialog
 * open and carries a listing or a problem, while one with `result` ends it with the chosen path.
 * The folders are real, so the system's own errors take part. Tests that change the environment or
 * the platform restore it through `onTestFinished`.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { FileChooser } from './fileChooser.ts';

test('neither a link to itself nor an impossible name is an error', async () => {
  const folder = temporaryFolder({ 'notes.txt': '' });
  mkdirSync(join(folder, 'maps'));
  // Following this link fails in `statSync`, so `isFolder` answers false and the rest of the
  // folder is still listed. Windows normally demands a special right for creating links, so the
  // case is left out there.
  if (process.platform !== 'win32') symlinkSync('loop', join(folder, 'loop'));
  const filter = { name: 'Zembrick map', extensions: ['zbm'] };
  const suggested = join(folder, 'Untitled.zbm');
  const chooser = new FileChooser({ kind: 'save', title: 'Save Zembrick map', filter, suggested });
  const { reply } = (await chooser.handleRequest({ list: folder })) as { reply: object };
  expect(reply).toMatchObject({ folders: ['maps'] });
  expect(reply).not.toHaveProperty('problem');
  // Writing the file then fails with the system's message.
  for (const choose of ['x'.repeat(300), 'notes.txt/inside']) {
    // The first name is longer than file systems usually permit, and the second treats a text file
    // as a folder. `existsSync` is false for both, so no question about replacing comes up and the
    // path is returned as it is.
    const result = join(folder, `${choose}.zbm`);
    expect(await chooser.handleRequest({ choose, inside: folder })).toEqual({ result });
  }
});

test('a new file is offered a name that no other file has', async () => {
  const last = temporaryFolder({ 'Untitled.zbm': '', 'Untitled 2.zbm': '' });
  const chooser = new FileChooser({ kind: 'save', title: 'Save', suggested: 'Untitled.zbm', last });
  // The suggestion is no full path, so `last` is the folder that is searched. Counting starts at
  // 2: "Untitled.zbm" and "Untitled 2.zbm" are taken, which leaves 3.
  expect(await chooser.setup()).toMatchObject({ suggested: 'Untitled 3.zbm' });
});

test('the path of a folder can be typed', async () => {
  const folder = temporaryFolder({ 'maps/old/house.zbm': '' });
  const [maps, old] = [join(folder, 'maps'), join(folder, 'maps/old')];
  const chooser = new FileChooser({ kind: 'folder', title: 'Choose addon parent folder', last: folder });
  // A full path to an existing folder is entered rather than created, and this makes `maps` the
  // chooser's current folder.
  expect(await chooser.handleRequest({ makeFolder: maps, inside: folder })).toMatchObject({
    reply: { path: maps, folders: ['old'] },
  });
  // The problem comes from trying to list `maps/new`, but the listing is that of the current
  // folder. It is `maps` only because the request before this one went there.
  expect(await chooser.handleRequest({ choose: 'new', inside: maps })).toMatchObject({
    reply: { path: maps, problem: 'This folder does not exist.' },
  });
  expect(await chooser.handleRequest({ choose: old, inside: maps })).toEqual({ result: old });
});

test('"~" is the home folder', async () => {
  const home = temporaryFolder({ '.games/maps/house.zbm': '' });
  vi.stubEnv(process.platform === 'win32' ? 'USERPROFILE' : 'HOME', home);
  onTestFinished(() => void vi.unstubAllEnvs());
  const chooser = new FileChooser({ kind: 'open', title: 'Open Zembrick map' });
  // `inside` is deliberately not the home folder, so a right answer can only come from replacing
  // "~".
  const choose = (name: string) => chooser.handleRequest({ choose: name, inside: tmpdir() });
  expect(await choose('~/.games/maps/house.zbm')).toEqual({ result: join(home, '.games/maps/house.zbm') });
  expect(await choose('~')).toMatchObject({ reply: { path: home } });
});

test('a file to open may be named without its extension', async () => {
  const folder = temporaryFolder({ 'house.zbm': '', notes: '' });
  const filter = { name: 'Zembrick map', extensions: ['zbm'] };
  const chooser = new FileChooser({ kind: 'open', title: 'Open Zembrick map', filter });
  const choose = (name: string) => chooser.handleRequest({ choose: name, inside: folder });
  // The extension is added only if the typed name doesn't exist: "house" becomes "house.zbm", but
  // "notes" is a file already and stays. For "barn" neither exists, and the message repeats the
  // name as typed.
  expect(await choose('house')).toEqual({ result: join(folder, 'house.zbm') });
  expect(await choose('notes')).toEqual({ result: join(folder, 'notes') });
  expect(await choose('barn')).toMatchObject({ reply: { problem: 'There is no file “barn”.' } });
});

// The extension is added before the name is checked, so "aux" is refused as "aux.zbm". A device
// name counts only if a dot or the end follows it, which lets "auxiliary" pass.
test.each([
  ['Who? Me', 'Windows allows none of these in a name: < > : " | ? *'],
  ['Map 2: home', 'Windows allows none of these in a name: < > : " | ? *'],
  ['aux', "Windows doesn't allow the name “aux.zbm”."],
  ['auxiliary', undefined],
  ['.hidden', undefined],
])('on Windows, saving as %j says %j', async (choose, problem) => {
  const folder = temporaryFolder({});
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => platform.mockRestore());
  const filter = { name: 'Zembrick map', extensions: ['zbm'] };
  const chooser = new FileChooser({ kind: 'save', title: 'Save Zembrick map', filter });
  expect(await chooser.handleRequest({ choose, inside: folder })).toMatchObject(
    problem ? { reply: { path: folder, problem } } : { result: join(folder, `${choose}.zbm`) },
  );
});
