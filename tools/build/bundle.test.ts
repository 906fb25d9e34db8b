import { execFileSync } from 'node:child_process';
import { copyFileSync, readFileSync, symlinkSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { filesBelow } from './fileTimes.mjs';

const CHECKOUT = resolve(import.meta.dirname, '../..');

/** Bundles a small program with the project's configuration. Returns the text of each module. */
function bundle(from: (root: string) => string, sources = {}): Record<string, string> {
  const root = temporaryFolder({
    'package.json': '{ "type": "module" }',
    'src/sdk/index.ts': `export const start = () => new Worker(new URL('./search.ts', import.meta.url), { type: 'module' });`,
    'src/sdk/search.ts': `postMessage('ready');`,
    ...sources,
  });
  copyFileSync(join(CHECKOUT, 'vite.config.ts'), join(root, 'vite.config.ts'));
  symlinkSync(join(CHECKOUT, 'node_modules'), join(root, 'node_modules'), 'junction');
  const vite = join(CHECKOUT, 'node_modules/vite/bin/vite.js');
  execFileSync(process.execPath, [vite, 'build', root], { cwd: from(root) });
  const modules: string[] = filesBelow(join(root, 'dist'), 'js').filter((file: string) =>
    file.endsWith('.js'),
  );
  return Object.fromEntries(modules.map((file) => [file, readFileSync(join(root, 'dist', file), 'utf8')]));
}

test('modules are the same wherever the checkout is and the build was started', () => {
  const modules = bundle((root) => root);
  expect(Object.keys(modules)).toHaveLength(2);
  expect(bundle(() => '/')).toEqual(modules);
});

test('modules are the same whichever master list the build asks', () => {
  const [first, second] = ['https://a.example', 'https://b.example'].map((url) =>
    bundle((root) => root, {
      'src/sdk/index.ts': `export { MASTER_SERVER_URL } from './masterServerUrl.ts';`,
      'src/sdk/masterServerUrl.ts': `export const MASTER_SERVER_URL = '${url}';`,
    }),
  );
  expect(first).toEqual(second);
});
