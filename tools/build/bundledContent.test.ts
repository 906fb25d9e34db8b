import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { syncBundledContent } from './bundledContent.mjs';

let root: string;
let target: string;
const write = (path: string, text: string) => {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), text);
};

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'zembrick-content-'));
  target = join(root, 'dist');
});
afterEach(() => rmSync(root, { recursive: true }));

test('syncs bundled content and leaves user-installed content alone', () => {
  write('bundled/maps/city/city.js', 'one');
  write('bundled/maps/old/old.js', 'old');
  write('bundled/maps/city/city.test.ts', '');
  const first = syncBundledContent(root, target, []);
  expect(first).toEqual(['maps/city/city.js', 'maps/old/old.js']);

  write('dist/maps/mine/mine.js', 'mine');
  write('bundled/maps/city/city.js', 'two!');
  rmSync(join(root, 'bundled/maps/old'), { recursive: true });
  syncBundledContent(root, target, first);
  expect(readFileSync(join(target, 'maps/city/city.js'), 'utf8')).toBe('two!');
  expect(readFileSync(join(target, 'maps/mine/mine.js'), 'utf8')).toBe('mine');
  expect(existsSync(join(target, 'maps/old'))).toBe(false);
  expect(existsSync(join(target, 'addons'))).toBe(true);
});
