// `npm run look`: installs what is missing, builds, and renders views into `look/`.
import { spawnSync } from 'node:child_process';
import { resolve } from 'node:path';
import { build } from './build.mjs';
import { ensureBrowser } from './setup/browser.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
await ensureInstalled(root);
const ZEMBRICK_BROWSER = ensureBrowser();
await build();
const { status } = spawnSync(
  process.execPath,
  ['--import', 'tsx', 'tools/look/main.ts', ...process.argv.slice(2)],
  {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ZEMBRICK_BROWSER },
  },
);
process.exitCode = status ?? 1;
