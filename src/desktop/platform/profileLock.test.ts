import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lockProfile } from './profileLock.ts';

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
