/*
 * Runs `generateAssets` end to end in a temporary project folder, with small generator modules
 * that are written as source text and then really imported. Each successful run leaves
 * `state.json` and the files in `dist` behind, and the next run compares against them. The steps
 * of the first test therefore build on each other and can't be reordered.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { generateAssets } from './generateAssets.ts';

let root: string;
// This runs after the whole module is evaluated, so it can call `write`, which is declared further
// down.
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'assets-'));
  // Without a package.json the modules would load as CommonJS.
  write('package.json', '{ "type": "module" }');
  write('package-lock.json', '{}');
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

const write = (file: string, text: string) => {
  mkdirSync(dirname(join(root, file)), { recursive: true });
  writeFileSync(join(root, file), text);
};
/**
 * The values of `generated` are source code, pasted in after `() =>`. `bytes` appends the imported
 * `word`, so a change to shared.ts shows in the output.
 */
const writeGenerator = (kit: string, generated: Record<string, string>) =>
  write(
    `tools/assets/${kit}/generator.ts`,
    `import { word } from '../shared.ts';
    const bytes = (text: string) => new TextEncoder().encode(text + word);
    export default { ${Object.entries(generated).map(([file, code]) => `'${file}': () => ${code}`)} };`,
  );
const generate = () => generateAssets(root, join(root, 'dist'), join(root, 'state.json'));
const generated = (file: string) => readFileSync(join(root, 'dist', file), 'utf8');

it('generates missing files and those whose generator or its imports changed, and removes orphans and drafts', async () => {
  write('tools/assets/shared.ts', `export const word = '!';`);
  writeGenerator('town', { 'town/house': `bytes('house')`, 'town/inn': `bytes('inn')` });
  writeGenerator('sea', { 'sea/boat': `bytes('boat')` });
  expect(await generate()).toEqual({ generated: 3, kept: 0 });
  expect(generated('town/house')).toBe('house!');
  expect(await generate()).toEqual({ generated: 0, kept: 3 });

  rmSync(join(root, 'dist/sea/boat'));
  // Follows the draft names of `writeAtomically`: file, process id, `.part`.
  write('dist/sea/boat.123.part', 'bo');
  expect(await generate()).toEqual({ generated: 1, kept: 2 });
  expect(readdirSync(join(root, 'dist/sea'))).toEqual(['boat']);

  const before = statSync(join(root, 'dist/sea/boat')).mtimeMs;
  // The new digest regenerates all of town, while sea keeps its digest and must not be rewritten.
  writeGenerator('town', { 'town/house': `bytes('castle')` });
  await generate();
  expect(generated('town/house')).toBe('castle!');
  expect(existsSync(join(root, 'dist/town/inn'))).toBe(false);
  expect(statSync(join(root, 'dist/sea/boat')).mtimeMs).toBe(before);

  write('tools/assets/shared.ts', `export const word = '?';`);
  await generate();
  expect([generated('town/house'), generated('sea/boat')]).toEqual(['castle?', 'boat?']);

  write('package-lock.json', '{ "packages": {} }');
  expect(await generate()).toEqual({ generated: 2, kept: 0 });

  rmSync(join(root, 'tools/assets/sea'), { recursive: true });
  await generate();
  expect(existsSync(join(root, 'dist/sea/boat'))).toBe(false);
});

it('names the file that failed to generate, and retries it on the next run', async () => {
  write('tools/assets/shared.ts', `export const word = '';`);
  writeGenerator('town', { 'town/house': `{ throw new Error('no bricks'); }`, 'town/inn': `bytes('inn')` });
  await expect(generate()).rejects.toThrow('town/house: no bricks');
  // The first failure was thrown before the state was written, so town has no known digest and
  // both its files are queued again.
  await expect(generate()).rejects.toThrow('town/house: no bricks');
});
