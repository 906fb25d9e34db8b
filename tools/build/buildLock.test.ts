import { utimesSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { withBuildLock } from './buildLock.mjs';

test.each([
  ['without a pid', '', 60],
  ['whose pid another process has by now', String(process.pid), 60],
  ['of a process that has ended', '4194304', 0],
])('a lock %s is taken over', async (_, text, ageSeconds) => {
  const path = join(temporaryFolder({ lock: text }), 'lock');
  const written = Date.now() / 1000 - ageSeconds;
  utimesSync(path, written, written);
  expect(await withBuildLock(path, async () => 'built')).toBe('built');
});
