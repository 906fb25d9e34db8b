import {
  chmodSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { envelope, newMap } from '#content/documents/newDocument.ts';
import { ScriptedDialogs } from '#testing/scriptedDialogs.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import type { DesktopWindow } from '../platform/platform.ts';
import { StudioFiles } from './studioFiles.ts';

vi.mock('node:fs/promises', { spy: true });
vi.mock('node:timers/promises', { spy: true });

const mapText = (label: string): string => serializeDocument(newMap({ label }));
const [OLD, NEW] = [mapText('Old'), mapText('New')];

function setUp() {
  const folder = temporaryFolder({ 'a.zbm': OLD, 'b.zbm': OLD });
  const dialogs = new ScriptedDialogs();
  const importMap = vi.fn(async () => ({ text: NEW, name: 'imported.zbm' }));
  const files = new StudioFiles(dialogs, {} as DesktopWindow, importMap);
  const at = (name: string) => join(folder, name);
  return {
    folder,
    dialogs,
    files,
    importMap,
    at,
    read: (name: string) => readFileSync(at(name), 'utf8'),
    open(name: string) {
      dialogs.answer(at(name));
      return files.open();
    },
  };
}

test('an opened file becomes the destination only once the page accepts it', async () => {
  const { files, dialogs, open, read } = setUp();
  expect(await open('a.zbm')).toEqual({ text: OLD, name: 'a.zbm' });
  await files.acceptOpen();
  await expect(files.acceptOpen()).rejects.toThrow('No pending map');
  await open('b.zbm');
  for (const text of [mapText('Between'), NEW]) expect(await files.save(text)).toEqual({ name: 'a.zbm' });
  expect([read('a.zbm'), read('b.zbm')]).toEqual([NEW, OLD]);

  await files.newDocument();
  dialogs.answer(undefined);
  expect(await files.save(NEW)).toBeUndefined();
  expect(dialogs.shown.at(-1)).toMatchObject({ kind: 'save', suggested: 'Untitled.zbm' });
});

test('a file that another program changed or removed is not saved over', async () => {
  const { files, dialogs, open, at, read } = setUp();
  await open('a.zbm');
  await files.acceptOpen();
  writeFileSync(at('a.zbm'), 'theirs');
  const changed = 'Map changed on disk. Use Save As to preserve both versions.';
  await expect(files.save(NEW)).rejects.toThrow(changed);
  dialogs.answer(at('a.zbm'), at('c.zbm'));
  await expect(files.save(NEW, true)).rejects.toThrow(changed);
  expect(await files.save(NEW, true)).toEqual({ name: 'c.zbm' });
  expect(read('a.zbm')).toBe('theirs');
  rmSync(at('c.zbm'));
  await expect(files.save(NEW)).rejects.toThrow('Map was moved or removed. Use Save As.');
  dialogs.answer(at('c.zbm'));
  expect(await files.save(NEW, true)).toEqual({ name: 'c.zbm' });
  expect(read('c.zbm')).toBe(NEW);
});

test('a write-protected file keeps its text', async () => {
  const { files, dialogs, folder, at, read } = setUp();
  chmodSync(at('a.zbm'), 0o444);
  dialogs.answer(at('a.zbm'));
  await expect(files.save(NEW)).rejects.toThrow('a.zbm is write-protected. Save under another name.');
  expect([read('a.zbm'), readdirSync(folder)]).toEqual([OLD, ['a.zbm', 'b.zbm']]);
});

test('the longest names of the file system can be saved', async () => {
  const { files, dialogs, at, read, folder } = setUp();
  const name = `${'Häuser 🏠'.repeat(20)}${'x'.repeat(11)}.zbm`;
  expect(Buffer.byteLength(name)).toBe(255);
  dialogs.answer(at(name));
  for (const text of [OLD, NEW]) expect(await files.save(text)).toEqual({ name });
  expect([read(name), readdirSync(folder).length]).toEqual([NEW, 3]);
});

test('damaged, foreign and oversized maps are refused', async () => {
  const { files, open, at } = setUp();
  const [map, mode] = ['map:a', 'mode:b'].map((key) => ({ key, version: '1.0.0' }));
  const setup = envelope(
    'setup',
    's',
    'S',
    { map, mode },
    { dependencies: [map, mode].flatMap((d) => d ?? []) },
  );
  writeFileSync(at('setup.zbm'), serializeDocument(setup));
  await expect(open('setup.zbm')).rejects.toThrow('Open a map (.zbm); setup and bundle editing');
  truncateSync(at('a.zbm'), 100);
  await expect(open('a.zbm')).rejects.toThrow(SyntaxError);
  const tooLarge = 'Map exceeds the Studio 64 MiB limit';
  truncateSync(at('a.zbm'), 2 ** 26 + 1);
  await expect(open('a.zbm')).rejects.toThrow(tooLarge);
  await expect(files.acceptOpen()).rejects.toThrow('No pending map');
  for (const text of [5, '€'.repeat(23_000_000)]) await expect(files.save(text)).rejects.toThrow(tooLarge);
});

test('a failed save leaves no temporary file', async () => {
  const { files, dialogs, folder, at } = setUp();
  mkdirSync(at('folder.zbm'));
  dialogs.answer(at('folder.zbm'));
  await expect(files.save(NEW)).rejects.toThrow();
  expect(readdirSync(folder)).toEqual(['a.zbm', 'b.zbm', 'folder.zbm']);
});

test('on Windows, a save waits while another program uses the file, and then gives up', async () => {
  const { files, at, dialogs, read } = setUp();
  const inUse = Object.assign(new Error('EPERM: operation not permitted'), { code: 'EPERM' });
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.mocked(sleep).mockResolvedValue(undefined);
  vi.mocked(rename).mockRejectedValueOnce(inUse).mockRejectedValueOnce(inUse);
  onTestFinished(() => {
    platform.mockRestore();
    for (const mocked of [sleep, rename]) vi.mocked(mocked).mockReset();
  });
  dialogs.answer(at('a.zbm'));
  await files.save(NEW);
  expect(read('a.zbm')).toBe(NEW);
  vi.mocked(rename).mockRejectedValue(inUse);
  await expect(files.save(OLD)).rejects.toThrow('Another program may be using this file');
  expect(read('a.zbm')).toBe(NEW);
});

// Windows lets only administrators create links.
test.skipIf(process.platform === 'win32').each(['b.zbm', 'new.zbm'])(
  'a save through a symbolic link to %s writes that file',
  async (name) => {
    const { files, at, dialogs, read } = setUp();
    symlinkSync(name, at('link.zbm'));
    chmodSync(at('b.zbm'), 0o640);
    dialogs.answer(at('link.zbm'));
    expect(await files.save(NEW)).toEqual({ name: 'link.zbm' });
    expect(read(name)).toBe(NEW);
    expect(lstatSync(at('link.zbm')).isSymbolicLink()).toBe(true);
    expect(statSync(at('b.zbm')).mode & 0o777).toBe(0o640);
  },
);

test('a save removes what a killed one left, but not what another window is writing', async () => {
  const { files, at, dialogs, folder } = setUp();
  const [killed, running] = [1, 2].map((n) => `.a.zbm.0000000${n}-0000-4000-8000-000000000000.tmp`);
  for (const name of [killed, running, '.a.zbm.mine.tmp']) writeFileSync(at(String(name)), '');
  for (const name of [killed, '.a.zbm.mine.tmp']) utimesSync(at(String(name)), 0, 0);
  dialogs.answer(at('a.zbm'));
  await files.save(NEW);
  expect(readdirSync(folder)).toEqual([running, '.a.zbm.mine.tmp', 'a.zbm', 'b.zbm']);
});

test('a save excludes other operations, and does not attach its file to a later document', async () => {
  const { files, dialogs, at, read } = setUp();
  let choose = (_path: string) => {};
  dialogs.answer(new Promise((done) => (choose = done)), undefined);
  const saving = files.save(NEW);
  await expect(files.open()).rejects.toThrow('A file dialog or save is already active');
  await files.newDocument();
  choose(at('a.zbm'));
  await saving;
  expect(await files.save(mapText('Blank'))).toBeUndefined();
  expect(read('a.zbm')).toBe(NEW);
});

test('imports search the added content folders, which outlive the document', async () => {
  const { files, dialogs, importMap } = setUp();
  dialogs.answer('/one', '/two', '/one', '/maps/a.bsp');
  for (const folders of [1, 2, 2]) expect(await files.sourceContent()).toEqual({ folders });
  await files.newDocument();
  expect(await files.importBsp()).toEqual({ text: NEW, name: 'imported.zbm' });
  expect(importMap).toHaveBeenCalledWith('/maps/a.bsp', ['/one', '/two']);
});
