// `npm run package`: builds, and writes installers for Linux and Windows into `release/`.
import { spawnSync } from 'node:child_process';
import { resolve } from 'node:path';
import { build } from './build.mjs';
import { ensureInstalled } from './setup/installed.mjs';
import { sharedNodeProblem } from './setup/platforms.mjs';

const root = resolve(import.meta.dirname, '..');
if (process.platform !== 'linux') {
  console.error('The installers can only be made on Linux.');
  process.exit(1);
}
/**
 * A returned text names what is unsuitable about the running Node, judged by its build settings.
 */
const problem = sharedNodeProblem(process.config.variables);
if (problem) {
  console.error(problem);
  process.exit(1);
}
await ensureInstalled(root);
await build();
const values = ['--import', 'tsx', 'tools/package/main.ts', ...process.argv.slice(2)];
const { status } = spawnSync(process.execPath, values, { cwd: root, stdio: 'inherit' });
// `status` is null when a signal ended the child or it could not start, and that counts as
// failure. Otherwise the packager's own exit code is passed on.
process.exitCode = status ?? 1;
