/*
 * Checks which folders `homePlaces` offers on Windows, while running on another system.
 * `useWindows` fakes the platform and puts a shell script named `reg` first in `PATH`, which
 * either delivers a prepared export or never ends. Only the registry is imitated: the folders are
 * real ones below a temporary home.
 */
import { chmodSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { homePlaces } from './homePlaces.ts';

/** The bytes of a text with variables, as `reg export` writes them: over several lines. */
function exportedBytes(text: string): string {
  // Each character takes two bytes, the low one first, and a zero character ends the text: "A"
  // becomes 41,00,00,00.
  const bytes = [...Buffer.from(`${text}\0`, 'utf16le')].map((byte) => byte.toString(16).padStart(2, '0'));
  // A backslash, a line break and two spaces follow every 20 bytes that have a comma after them,
  // so the reader has to join the lines again.
  return `hex(2):${bytes.join().replace(/(?:..,){20}/g, '$&\\\r\n  ')}`;
}

/** Makes this a Windows computer with a home folder and a `reg` of its own. */
function useWindows(home: string, files: Parameters<typeof temporaryFolder>[0]): void {
  const programs = temporaryFolder(files);
  // `execFile` can start the script only if it is marked as executable.
  chmodSync(join(programs, 'reg'), 0o755);
  vi.stubEnv('HOME', home);
  // The old `PATH` stays behind the new folder because the script itself needs `cp`, `dirname` and
  // `sleep`.
  vi.stubEnv('PATH', `${programs}:${process.env.PATH}`);
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => {
    platform.mockRestore();
    vi.unstubAllEnvs();
  });
}

// On Windows, the tests can't stand in for `reg`.
describe.skipIf(process.platform === 'win32')('on Windows', () => {
  test('finds the folders that OneDrive has moved', async () => {
    const home = temporaryFolder();
    const desktop = join(home, 'OneDrive/Área de Trabalho');
    const documents = join(home, 'OneDrive/Документы');
    const downloads = join(home, 'Downloads');
    for (const path of [desktop, documents, downloads, join(home, 'Documents')])
      mkdirSync(path, { recursive: true });
    const registry = [
      '\ufeffWindows Registry Editor Version 5.00',
      `"Desktop"="${desktop}"`,
      `"My Music"=${exportedBytes('%HOME%/Music')}`,
      `"Personal"=${exportedBytes('%HOME%/OneDrive/Документы')}`,
      `"{374DE290-123F-4565-9164-39C4925E467B}"=${exportedBytes('%HOME%/gone')}`,
    ];
    // `reg` is called with `export`, the key and the file, so `$3` is where the export is
    // expected.
    useWindows(home, {
      exported: Buffer.from(`${registry.join('\r\n')}\r\n`, 'utf16le'),
      reg: '#!/bin/sh\ncp "$(dirname "$0")/exported" "$3"',
    });
    // The registered downloads folder doesn't exist, so the one in the home folder takes its
    // place. "My Music" is not among the folders looked for.
    expect(await homePlaces()).toEqual([
      { name: 'Home', path: home },
      { name: 'Desktop', path: desktop },
      { name: 'Documents', path: documents },
      { name: 'Downloads', path: downloads },
    ]);
  });

  test("doesn't wait for a registry that never answers", async () => {
    const home = temporaryFolder({ 'Documents/house.zbm': '' });
    useWindows(home, { reg: '#!/bin/sh\nexec sleep 1000' });
    // After two seconds `execFile` stops the script and the registry counts as empty. Of the usual
    // folders in this home, only Documents exists.
    expect(await homePlaces()).toEqual([
      { name: 'Home', path: home },
      { name: 'Documents', path: join(home, 'Documents') },
    ]);
  });
});
