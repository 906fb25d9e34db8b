import { mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lockProfile, removeLockOfOldName } from './profileLock.ts';

let profile: string;
beforeEach(() => {
  profile = mkdtempSync(join(tmpdir(), 'zembrick-lock-'));
});
afterEach(() => rmSync(profile, { recursive: true }));

test('the first launch holds the lock and is notified of later ones', async () => {
  const launched = vi.fn();
  const locks = await Promise.all([1, 2, 3, 4].map(() => lockProfile(profile, launched)));
  expect(locks.filter(Boolean)).toHaveLength(1);
  await vi.waitFor(() => expect(launched).toHaveBeenCalledTimes(3));
  expect(readdirSync(profile)).toEqual(['shell.lock']);
});

test.each(['', 'no JSON', 'null', '{"port":99999}', '{"port":1,"secret":"x"}'])(
  'takes over what a dead holder left: %j',
  async (left) => {
    writeFileSync(join(profile, 'shell.lock'), left);
    const locks = await Promise.all([lockProfile(profile, () => {}), lockProfile(profile, () => {})]);
    expect(locks.filter(Boolean)).toHaveLength(1);
  },
);

// On Windows, the browser locks its profile in another way.
test.skipIf(process.platform === 'win32').each([
  ['the former name of this computer', 'old-name-17', []],
  ['its present name', `${hostname()}-17`, ['SingletonLock']],
])("a browser's lock that has %s (%s) leaves %j", (_, holder, left) => {
  symlinkSync(holder, join(profile, 'SingletonLock'));
  removeLockOfOldName(profile);
  expect(readdirSync(profile)).toEqual(left);
});
