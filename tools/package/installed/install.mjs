// Makes this version the installed one. The installer runs it; with `--start`, the game does that updates itself.
import { spawn, spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, readdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { withBuildLock } from '../../build/buildLock.mjs';
import { installBundledContent, sync } from '../../build/bundledContent.mjs';
import {
  application,
  currentVersion,
  INSTALLATION_LOCK,
  makeCurrent,
  removeLeftovers,
  root,
} from './folders.mjs';
import { addMenuEntries } from './menu.mjs';

const { argv, execPath, platform } = process;

try {
  // Two installers may run at once, after a second double-click.
  await withBuildLock(join(root, INSTALLATION_LOCK), install);
} catch (error) {
  console.error(`Zembrick could not be installed: ${error.message}`);
  process.exitCode = 1;
}

function install() {
  const shared = join(application, 'shared');
  sync([shared], readdirSync(shared), root);
  const settings = 'server/server.json';
  if (!existsSync(join(root, settings))) {
    mkdirSync(dirname(join(root, settings)), { recursive: true });
    copyFileSync(join(application, settings), join(root, settings));
  }
  if (platform === 'linux') addMenuEntries();
  // Last, because the packages then use this version's SDK.
  installBundledContent(join(application, 'bundled'), application, join(root, 'installed'));
  makeCurrent();
  if (platform === 'win32') registerVersion();
  removeLeftovers();
}

/** Updates don't run the installer's script, which registers the rest. */
function registerVersion() {
  const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Zembrick';
  const [version] = basename(application).split('-');
  const values = ['add', key, '/v', 'DisplayVersion', '/d', version, '/f'];
  spawnSync('reg', values, { stdio: 'ignore', windowsHide: true });
}

// After a failed update this is still the old version.
if (argv.includes('--start')) {
  const version = currentVersion();
  spawn(join(version, basename(execPath)), [join(version, 'tools/package/installed/start.mjs')], {
    cwd: root,
    detached: true,
    stdio: 'ignore',
    windowsHide: true,
  }).unref();
}
