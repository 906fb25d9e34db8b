import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join, parse } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { migrateProfile } from './profileMigration.ts';

let folder: string;
let from: string;
let to: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-profile-'));
  [from, to] = [join(folder, 'Quorvane'), join(folder, 'Zembrick')];
  for (const path of ['Local Storage/a', 'deep/Cache/b', 'deep/Caches/c', 'SingletonLock']) {
    mkdirSync(join(from, path, '..'), { recursive: true });
    writeFileSync(join(from, path), path);
  }
});
afterEach(() => rmSync(folder, { recursive: true }));

test('copies settings and no caches, into a new or an empty folder', async () => {
  for (const before of [() => {}, () => mkdirSync(to)]) {
    rmSync(to, { recursive: true, force: true });
    before();
    expect(await migrateProfile(from, to)).toBe(true);
    expect(readdirSync(to).sort()).toEqual(['.migrated-from-quorvane', 'Local Storage', 'deep']);
    expect(readdirSync(join(to, 'deep'))).toEqual(['Caches']);
    expect(readFileSync(join(to, '.migrated-from-quorvane'), 'utf8')).toBe(from);
    expect(readdirSync(folder).sort()).toEqual(['Quorvane', 'Zembrick']);
  }
  expect(existsSync(join(from, 'SingletonLock'))).toBe(true);
});

test('leaves a profile alone that is in use, and needs a legacy one', async () => {
  mkdirSync(to);
  writeFileSync(join(to, 'anything'), '');
  expect(await migrateProfile(from, to)).toBe(false);
  expect(await migrateProfile(join(folder, 'nothing'), join(folder, 'new'))).toBe(false);
  expect(readdirSync(folder).sort()).toEqual(['Quorvane', 'Zembrick']);
});

test('one of two starts at once wins', async () => {
  const results = await Promise.all([migrateProfile(from, to), migrateProfile(from, to)]);
  expect(results.sort()).toEqual([false, true]);
  expect(readdirSync(folder).sort()).toEqual(['Quorvane', 'Zembrick']);
});

test('refuses folders inside each other', async () => {
  for (const target of [from, join(from, 'inside'), folder, parse(folder).root]) {
    await expect(migrateProfile(from, target)).rejects.toThrow(
      'Profile migration requires separate sibling locations',
    );
  }
});
