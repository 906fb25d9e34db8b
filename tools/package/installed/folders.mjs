// An installation has one folder for each version, so that a program that is still open keeps its files during an
// update. The file `current` names the one to start.
import {
  existsSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, resolve, sep } from 'node:path';

/** This version's folder. It is the application folder of the shell and the server. */
export const application = resolve(import.meta.dirname, '../../..');
/** Also holds what all versions share: the installed packages and the server's settings. */
export const root = dirname(application);

const { execPath, pid, platform } = process;
const CURRENT = join(root, 'current');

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

export function removeOldVersions() {
  const kept = [application, currentVersion()];
  for (const folder of versionFolders()) if (!kept.includes(folder) && !isRunning(folder)) tryRemove(folder);
}

/** Removes what an update that was interrupted has left. */
export function removeDownloads() {
  for (const name of readdirSync(root)) if (name.startsWith('update-')) tryRemove(join(root, name));
}

/** Another program, such as a virus scanner, may still hold a file. Later calls try again. */
function tryRemove(path) {
  try {
    rmSync(path, { recursive: true, force: true });
  } catch {}
}

/** Returns whether another process runs this folder's Node. */
export function isRunning(folder) {
  if (platform === 'win32') {
    // Windows refuses to remove a running program.
    const node = join(folder, basename(execPath));
    tryRemove(node);
    return existsSync(node);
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
