import fs, {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { removeBundledContent, syncBundledContent } from './bundledContent.mjs';
import { filesBelow } from './fileTimes.mjs';

let root: string;
let target: string;
const write = (path: string, text: string) => {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), text);
};

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'zembrick-content-'));
  target = join(root, 'installed');
});
afterEach(() => rmSync(root, { recursive: true }));

test('installs bundled content, and keeps what the user added or edited when the build is deleted', () => {
  write('bundled/maps/city/city.js', 'one');
  write('bundled/maps/old/old.js', 'old');
  write('bundled/gamemodes/war/war.js', 'war');
  write('bundled/packages/npc/index.js', 'npc');
  write('bundled/maps/city/city.test.ts', '');
  syncBundledContent(root);
  expect(existsSync(join(target, 'maps/city/city.test.ts'))).toBe(false);

  write('installed/maps/mine/mine.js', 'mine');
  write('installed/gamemodes/war/war.js', 'my war');
  write('bundled/maps/city/city.js', 'two!');
  rmSync(join(root, 'bundled/maps/old'), { recursive: true });
  rmSync(join(root, 'dist'), { recursive: true });
  syncBundledContent(root);
  const files = [
    'maps/city/city.js',
    'maps/mine/mine.js',
    'gamemodes/war/war.js',
    '../dist/packages/npc/index.js',
  ];
  expect(files.map((file) => readFileSync(join(target, file), 'utf8'))).toEqual([
    'two!',
    'mine',
    'my war',
    'npc',
  ]);
  expect(existsSync(join(target, 'maps/old'))).toBe(false);
  expect(existsSync(join(target, 'addons'))).toBe(true);
});

test('keeps the packages of a game in OneDrive, where Node lists everything as links on Windows', () => {
  write('bundled/maps/city/city.js', 'one');
  syncBundledContent(root);
  const { readdirSync } = fs;
  const listed = { isFile: () => false, isDirectory: () => false, isSymbolicLink: () => true };
  const list = (path: fs.PathLike) => readdirSync(path).map((name) => ({ name, ...listed }));
  const spy = vi.spyOn(fs, 'readdirSync').mockImplementation(list as never);
  syncBuiltinESMExports();
  try {
    syncBundledContent(root);
  } finally {
    spy.mockRestore();
    syncBuiltinESMExports();
  }
  expect(existsSync(join(target, 'maps/city/city.js'))).toBe(true);
});

test.each(['', '\0\0', '[["maps/ci', 'null', '{}'])('a damaged record %j counts as missing', (record) => {
  write('bundled/maps/city/city.js', 'one');
  write('installed/.bundled.json', record);
  syncBundledContent(root);
  expect(readFileSync(join(target, 'maps/city/city.js'), 'utf8')).toBe('one');
  expect(readFileSync(join(target, '.bundled.json'), 'utf8')).toContain('city.js');
});

test('moves edited files aside when the record that knew them is gone', () => {
  write('bundled/gamemodes/war/war.js', 'war');
  syncBundledContent(root);
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  for (const edited of ['my war', 'my other war']) {
    write('installed/gamemodes/war/war.js', edited);
    write('installed/.bundled.json', '');
    syncBundledContent(root);
    syncBundledContent(root);
  }
  const textOf = (folder: string) => readFileSync(join(target, folder, 'gamemodes/war/war.js'), 'utf8');
  expect(['.', 'replaced', 'replaced-2'].map(textOf)).toEqual(['war', 'my war', 'my other war']);
  expect(warn).toHaveBeenCalledTimes(2);
});

test('neither an update nor uninstalling loses what the user edited or added', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  write('bundled/maps/city/city.js', 'one');
  write('bundled/maps/old/old.js', 'old');
  write('bundled/gamemodes/war/war.js', 'war');
  syncBundledContent(root);
  for (const map of ['city', 'old', 'mine']) write(`installed/maps/${map}/${map}.js`, `my ${map}`);
  write('bundled/maps/city/city.js', 'two');
  rmSync(join(root, 'bundled/maps/old'), { recursive: true });
  syncBundledContent(root);
  expect(readFileSync(join(target, 'maps/city/city.js'), 'utf8')).toBe('two');

  removeBundledContent(target);
  const left = filesBelow(root, 'installed').map((file: string) => readFileSync(join(root, file), 'utf8'));
  expect(left.sort()).toEqual(['my city', 'my mine', 'my old']);
});

test.runIf(existsSync('/dev/shm'))('updates packages in a folder that is on another disk', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const disk = mkdtempSync('/dev/shm/zembrick-maps-');
  onTestFinished(() => rmSync(disk, { recursive: true }));
  mkdirSync(target);
  symlinkSync(disk, join(target, 'maps'));
  write('bundled/maps/city.js', 'one');
  syncBundledContent(root);
  write('installed/maps/city.js', 'mine');
  write('bundled/maps/city.js', 'two');
  syncBundledContent(root);
  const textOf = (folder: string) => readFileSync(join(target, folder, 'maps/city.js'), 'utf8');
  expect(['.', 'replaced'].map(textOf)).toEqual(['two', 'mine']);
});
