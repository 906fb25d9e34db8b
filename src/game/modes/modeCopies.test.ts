// Modes that are copied from others, extend or require them.
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { modePackage, type PackageFiles } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';

const FREE_MODE = resolve(import.meta.dirname, '../../../bundled/gamemodes/sandbox');

/** Free Mode's files under a new id, with the given replacements in all of them. */
function copyOfFreeMode(id: string, changes: Readonly<Record<string, string>> = {}): PackageFiles {
  const paths = readdirSync(FREE_MODE, { recursive: true, encoding: 'utf8' });
  const files = paths.filter((path) => statSync(join(FREE_MODE, path)).isFile());
  const copied = (text: string): string =>
    Object.entries(changes).reduce((before, [from, to]) => before.replaceAll(from, to), text);
  return Object.fromEntries(
    files.map((path) => {
      const text = copied(readFileSync(join(FREE_MODE, path), 'utf8'));
      return [`gamemodes/${id}/${path}`, text.replace('"id": "sandbox"', `"id": "${id}"`)];
    }),
  );
}

const asGuided = (id: string): PackageFiles =>
  copyOfFreeMode(id, { "'sandbox.tools'": `'${id}.tools'`, "  static aliases = ['free'];\n": '' });

const EXTENSION = `import FreeMode from '../sandbox/sandbox.js';
export default class extends FreeMode {}`;

/** Loaded before Free Mode, whose names it doesn't repeat. */
const EARLY_EXTENSION = modePackage('early', EXTENSION.replace('{}', '{ static provides = {}; }'), {
  order: 1,
});

test('copies of Free Mode can be played beside it, and so can modes that extend it', async () => {
  const { world, step } = await createTestWorld({
    files: {
      ...asGuided('builders'),
      ...asGuided('yard'),
      ...modePackage('arena', EXTENSION, { order: 1 }),
      ...modePackage('alley', "export { default } from '../sandbox/sandbox.js';"),
      ...EARLY_EXTENSION,
    },
    mode: 'sandbox',
  });
  for (const mode of ['free', 'builders', 'yard', 'arena', 'alley', 'early']) {
    world.reset({ mode });
    world.state = 'play';
    step(1);
    expect(world.modeId).toBe(mode === 'free' ? 'sandbox' : mode);
    expect(world.status()).toMatchObject({ spawnLimit: expect.any(Number) });
  }
});

test('a copy that keeps the names of Free Mode fails alone, and is told which to change', async () => {
  const { world, problems } = await createTestWorld({
    files: copyOfFreeMode('builders', { "  static aliases = ['free'];\n": '' }),
    mode: 'sandbox',
  });
  expect(problems.splice(0)).toEqual([
    expect.stringMatching(
      /^mode:builders .* Packages mode.sandbox and mode.builders both provide inputProfile "sandbox.tools" \(in a copy of/,
    ),
  ]);
  expect([world.modes.builders, world.modes.sandbox?.label]).toEqual([undefined, 'Free Mode']);
});

test('a mode uses what a mode installs that it requires, whatever their names begin with', async () => {
  const installing = (provided: string, line: string): string => `
import { GameMode } from '../../js/sdk/modes.js';
export default class extends GameMode {
  static provides = { inputProfiles: ['${provided}'] };
  static install(api) { api.controls.inputs.${line}; }
}`;
  const keys = "define('shared.keys', { apiVersion: 1, label: 'Keys', actions: {} })";
  const { world } = await createTestWorld({
    files: {
      ...modePackage('first', installing('shared.keys', keys)),
      ...modePackage('second', installing('second.keys', "derive('second.keys', 'shared.keys')"), {
        requires: ['mode:first@1'],
      }),
    },
  });
  expect([world.modes.first, world.modes.second]).toEqual([expect.any(Function), expect.any(Function)]);
});
