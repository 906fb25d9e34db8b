import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { makeAssets } from './makeAssets.ts';

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'assets-'));
  // Modules of a folder without a package file would be read in the old style.
  write('package.json', '{ "type": "module" }');
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

const write = (file: string, text: string) => {
  mkdirSync(dirname(join(root, file)), { recursive: true });
  writeFileSync(join(root, file), text);
};
const writeMaker = (kit: string, made: Record<string, string>) =>
  write(
    `tools/assets/${kit}/maker.ts`,
    `import { word } from '../shared.ts';
    const bytes = (text: string) => new TextEncoder().encode(text + word);
    export default { ${Object.entries(made).map(([file, code]) => `'${file}': () => ${code}`)} };`,
  );
const make = () => makeAssets(root, join(root, 'dist'), join(root, 'state.json'));
const made = (file: string) => readFileSync(join(root, 'dist', file), 'utf8');

it('makes what is missing or whose maker, or a module it imports, changed, and removes what nobody makes', async () => {
  write('tools/assets/shared.ts', `export const word = '!';`);
  writeMaker('town', { 'town/house': `bytes('house')`, 'town/inn': `bytes('inn')` });
  writeMaker('sea', { 'sea/boat': `bytes('boat')` });
  expect(await make()).toEqual({ made: 3, kept: 0 });
  expect(made('town/house')).toBe('house!');
  expect(await make()).toEqual({ made: 0, kept: 3 });

  rmSync(join(root, 'dist/sea/boat'));
  expect(await make()).toEqual({ made: 1, kept: 2 });

  const before = statSync(join(root, 'dist/sea/boat')).mtimeMs;
  writeMaker('town', { 'town/house': `bytes('castle')` });
  await make();
  expect(made('town/house')).toBe('castle!');
  expect(existsSync(join(root, 'dist/town/inn'))).toBe(false);
  expect(statSync(join(root, 'dist/sea/boat')).mtimeMs).toBe(before);

  write('tools/assets/shared.ts', `export const word = '?';`);
  await make();
  expect([made('town/house'), made('sea/boat')]).toEqual(['castle?', 'boat?']);

  rmSync(join(root, 'tools/assets/sea'), { recursive: true });
  await make();
  expect(existsSync(join(root, 'dist/sea/boat'))).toBe(false);
}, 60_000);

it('names the file whose making failed, and tries it again', async () => {
  write('tools/assets/shared.ts', `export const word = '';`);
  writeMaker('town', { 'town/house': `{ throw new Error('no bricks'); }`, 'town/inn': `bytes('inn')` });
  await expect(make()).rejects.toThrow('town/house: no bricks');
  await expect(make()).rejects.toThrow('town/house: no bricks');
}, 60_000);
