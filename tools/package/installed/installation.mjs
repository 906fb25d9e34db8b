// Installs this version's files beside the version folders. The next start completes an installation that was killed. If
// one fails, the next start of the previous version installs that one's files again.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { withInstallationLock } from '../../build/buildLock.mjs';
import {
  installBundledContent,
  isSdkLinked,
  linkSdk,
  removeBundledContent,
  removeSynced,
  sync,
} from '../../build/bundledContent.mjs';
import { removeFile } from '../../build/removeFile.mjs';
import { writeAtomically } from '../../build/writeAtomically.mjs';
import {
  application,
  currentVersion,
  forgetPrevious,
  INSTALLATION_LOCK,
  isIncomplete,
  makeCurrent,
  markComplete,
  markIncomplete,
  removeLeftovers,
  restorePrevious,
  root,
} from './folders.mjs';
import { addMenuEntries, removeMenuEntries } from './menu.mjs';

const { platform } = process;
const installed = join(root, 'installed');
const SETTINGS = 'server/server.json';

/** Makes this version the installed one. If that fails, the previous one stays, or nothing if there was none. */
export const install = () =>
  // Two installers may run at once, after a second double-click.
  withInstallationLock(join(root, INSTALLATION_LOCK), () => {
    forgetPrevious();
    try {
      makeCurrent();
      installFiles();
    } catch (error) {
      if (!restorePrevious()) {
        removeFiles();
        removeEmptyFolders(root);
      }
      throw error;
    }
    removeLeftovers();
  });

/** Every start calls this. */
export async function completeInstallation() {
  try {
    if (isSdkLinked(application, installed) && !isIncomplete()) return;
    await withInstallationLock(join(root, INSTALLATION_LOCK), () => {
      // The packages are from another installation, such as that of a former computer, whose modes may be older.
      if (!isSdkLinked(application, installed)) markIncomplete();
      linkSdk(application, installed);
      // Another process may have completed it, or replaced this version.
      if (isIncomplete() && currentVersion() === application) installFiles();
    });
  } catch (error) {
    console.error(`The installation of Zembrick is incomplete: ${error.message}`);
  }
}

function installFiles() {
  const shared = join(application, 'shared');
  sync([shared], readdirSync(shared), root);
  if (!existsSync(join(root, SETTINGS))) {
    mkdirSync(dirname(join(root, SETTINGS)), { recursive: true });
    writeAtomically(join(root, SETTINGS), readFileSync(join(application, SETTINGS)));
  }
  installBundledContent(join(application, 'bundled'), application, installed);
  if (platform === 'linux') addMenuEntries();
  if (platform === 'win32') registerVersion();
  markComplete();
}

/** Updates don't run the installer's script, which registers the rest. */
function registerVersion() {
  const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Zembrick';
  const [version] = basename(application).split('-');
  const values = ['add', key, '/v', 'DisplayVersion', '/d', version, '/f'];
  spawnSync('reg', values, { stdio: 'ignore', windowsHide: true });
}

/** Leaves what the user has added or edited. */
export function removeFiles() {
  const [used, original] = [root, application].map((folder) => join(folder, SETTINGS));
  if (existsSync(used) && readFileSync(used).equals(readFileSync(original))) removeFile(used);
  removeBundledContent(installed);
  removeSynced(root);
  removeMenuEntries();
}

export function removeEmptyFolders(folder) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (entry.isDirectory()) removeEmptyFolders(join(folder, entry.name));
  }
  if (readdirSync(folder).length === 0) rmdirSync(folder);
}
