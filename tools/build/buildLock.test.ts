import fs, { utimesSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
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

test('a void lock that a virus scanner held stays once another process has taken it over', async () => {
  const path = join(temporaryFolder({ lock: '4194304' }), 'lock');
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const remove = vi.spyOn(fs, 'unlinkSync').mockImplementationOnce(() => {
    // The scanner has let go, and another process has the lock.
    fs.writeFileSync(path, String(process.pid));
    setTimeout(() => fs.rmSync(path), 500);
    throw Object.assign(new Error('resource busy or locked'), { code: 'EBUSY' });
  });
  syncBuiltinESMExports();
  const removals = await withBuildLock(path, async () => remove.mock.calls.length);
  platform.mockRestore();
  remove.mockRestore();
  syncBuiltinESMExports();
  expect(removals).toBe(1);
});
