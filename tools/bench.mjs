// Runs each benchmark in its own process: all `*.bench.ts` files, or those whose path contains one of the arguments.
// Those in `ONLY_WHEN_NAMED` take long, so they run only when an argument matches them. One that fails, as
// when it exceeds a limit, is repeated, since other work on the machine can only make it slower.
import { spawnSync } from 'node:child_process';
import { resolve } from 'node:path';
import { filesBelow } from './build/fileTimes.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const ATTEMPTS = 3;

const root = resolve(import.meta.dirname, '..');
await ensureInstalled(root);

const ONLY_WHEN_NAMED = ['testing/bench/openGame.bench.ts', 'testing/bench/warRounds.bench.ts'];

/** The server's own start options. */
const OPTIONS = { 'testing/bench/server.bench.ts': ['--max-semi-space-size=64'] };

const words = process.argv.slice(2);
const files = ['src', 'testing', 'tools']
  .flatMap((folder) => filesBelow(root, folder))
  .filter((name) => name.endsWith('.bench.ts'))
  .filter((name) =>
    words.length === 0 ? !ONLY_WHEN_NAMED.includes(name) : words.some((word) => name.includes(word)),
  )
  .sort();
for (const file of files) {
  const options = [...(OPTIONS[file] ?? []), '--expose-gc', '--import', 'tsx'];
  let status = 1;
  for (let attempt = 1; attempt <= ATTEMPTS && status !== 0; attempt++) {
    console.log(attempt === 1 ? file : `${file}, attempt ${attempt}`);
    const start = performance.now();
    ({ status } = spawnSync(process.execPath, [...options, file], { cwd: root, stdio: 'inherit' }));
    console.log(`  (${((performance.now() - start) / 1000).toFixed(0)} s)`);
  }
  if (status !== 0) process.exitCode = 1;
}
