// Runs each benchmark in its own process: all `*.bench.ts` files, or those whose path contains one of the arguments.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
ensureInstalled(root);

const words = process.argv.slice(2);
const files = ['src', 'testing', 'tools']
  .flatMap((folder) =>
    readdirSync(resolve(root, folder), { recursive: true }).map((name) => `${folder}/${name}`),
  )
  .filter((name) => name.endsWith('.bench.ts'))
  .filter((name) => words.length === 0 || words.some((word) => name.includes(word)))
  .sort();
for (const file of files) {
  console.log(file);
  const { status } = spawnSync(process.execPath, ['--expose-gc', '--import', 'tsx', file], {
    cwd: root,
    stdio: 'inherit',
  });
  if (status !== 0) process.exitCode = 1;
}
