// An installation has one folder for each version, so that a program that is still open keeps its files during an
// update. The file `current` names the one to start.
import {
  existsSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, resolve, sep } from 'node:path';

/** This version's folder. It is the application folder of the shell and the server. */
export const application = resolve(import.meta.dirname, '../../..');
/** Also holds what all versions share: the installed packages and the server's settings. */
export const root = dirname(application);

const { execPath, pid, platform } = process;
/** In `root`. */
export const INSTALLATION_LOCK = 'installation.lock';

const CURRENT = join(root, 'current');
/** No download takes this long. */
const MAX_UPDATE_MS = 24 * 60 * 60 * 1000;

/** Returns the folder of the version to start. */
export const currentVersion = () => join(root, readFileSync(CURRENT, 'utf8'));

/** Writes atomically, as every start reads the file. */
export function makeCurrent() {
  writeFileSync(`${CURRENT}.new`, basename(application), { flush: true });
  renameSync(`${CURRENT}.new`, CURRENT);
}

export const versionFolders = () =>
  readdirSync(root)
    .filter((name) => /^\d+\.\d+\.\d+-/.test(name))
    .map((name) => join(root, name));

/** The folders of updates that are being downloaded or unpacked, or were interrupted. */
export const downloadFolders = () =>
  readdirSync(root)
    .filter((name) => name.startsWith('update-'))
    .map((name) => join(root, name));

/** Removes versions that nobody runs, and what interrupted updates have left. */
export function removeLeftovers() {
  const kept = [application, currentVersion()];
  for (const folder of versionFolders()) if (!kept.includes(folder) && !isRunning(folder)) tryRemove(folder);
  for (const folder of downloadFolders()) {
    const changed = statSync(folder, { throwIfNoEntry: false })?.mtimeMs ?? Number.POSITIVE_INFINITY;
    if (Date.now() - changed > MAX_UPDATE_MS) tryRemove(folder);
  }
}

/** Another program, such as a virus scanner, may still hold a file. Later calls try again. */
function tryRemove(path) {
  try {
    rmSync(path, { recursive: true, force: true });
  } catch {}
}

/** Returns whether another process runs this folder's Node, or is still unpacking it. */
export function isRunning(folder) {
  if (platform === 'win32') {
    // Windows refuses to remove a running program, and the file that the installer holds open.
    return ['installing', basename(execPath)].some((name) => {
      const file = join(folder, name);
      tryRemove(file);
      return existsSync(file);
    });
  }
  return readdirSync('/proc').some((id) => {
    if (!/^\d+$/.test(id) || Number(id) === pid) return false;
    try {
      return readlinkSync(`/proc/${id}/exe`).startsWith(folder + sep);
    } catch {
      // The process has ended, or belongs to somebody else.
      return false;
    }
  });
}
