import { spawnSync } from 'node:child_process';
import { resolve } from 'node:path';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
ensureInstalled(root);
const { status } = spawnSync(
  process.execPath,
  ['--import', 'tsx', 'tools/look/main.ts', ...process.argv.slice(2)],
  {
    cwd: root,
    stdio: 'inherit',
  },
);
process.exitCode = status ?? 1;
