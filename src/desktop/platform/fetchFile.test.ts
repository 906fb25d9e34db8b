import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { fetchFile } from './fetchFile.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-files-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test.each([0, 5, 3_000_000])('returns a complete file of %i bytes', async (size) => {
  const path = join(folder, 'a.bin');
  const bytes = new Uint8Array(size).map((_, at) => at % 251);
  writeFileSync(path, bytes);
  const response = await fetchFile(path, 'GET');
  expect(Buffer.from(await response.arrayBuffer()).equals(bytes)).toBe(true);
  expect((await fetchFile(path, 'HEAD')).body).toBeNull();
});

test.skipIf(process.platform === 'win32')('refuses what is no file, and waits for no pipe', async () => {
  const pipe = join(folder, 'pipe');
  execFileSync('mkfifo', [pipe]);
  for (const path of [folder, pipe]) await expect(fetchFile(path, 'GET')).rejects.toThrow('No file');
});
