// An installation has one folder for each version, so that a program that is still open keeps its files during an
// update. The file `current` names the one to start.
import { existsSync, readdirSync, readFileSync, readlinkSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { removeFile } from '../../build/removeFile.mjs';
import { renameFile } from '../../build/renameFile.mjs';
import { draftOf, writeAtomically } from '../../build/writeAtomically.mjs';

/** This version's folder. It is the application folder of the shell and the server. */
export const application = resolve(import.meta.dirname, '../../..');
/** Also holds what all versions share: the installed packages and the server's settings. */
export const root = dirname(application);

const { execPath, pid, platform } = process;
/** In `root`. */
export const INSTALLATION_LOCK = 'installation.lock';
/** In `root`. The updater keeps the installer of an update here that isn't installed yet. */
export const DOWNLOADED = 'downloaded';

const CURRENT = join(root, 'current');
/** Names the version that an installation replaces. Empty if there was none. */
const PREVIOUS = join(root, 'previous');
/** Exists while the files beside the version folders may belong to another version than the current one. */
const INCOMPLETE = join(root, 'incomplete');
/** No download takes this long. */
const MAX_UPDATE_MS = 24 * 60 * 60 * 1000;

/** Returns the folder of the version to start. */
export const currentVersion = () => join(root, readFileSync(CURRENT, 'utf8'));

/** Removes what a killed installation has left. If the next one fails, it would restore the version named there. */
export const forgetPrevious = () => removeFile(PREVIOUS);

/** Begins an installation of this version. */
export function makeCurrent() {
  writeAtomically(PREVIOUS, existsSync(CURRENT) ? readFileSync(CURRENT) : '');
  markIncomplete();
  writeAtomically(CURRENT, basename(application));
}

export const markIncomplete = () => writeAtomically(INCOMPLETE, '');

export const isIncomplete = () => existsSync(INCOMPLETE);

/** If another program holds one of the files for long, the next start installs this version's files again. */
export function markComplete() {
  try {
    removeFile(PREVIOUS);
    removeFile(INCOMPLETE);
  } catch (error) {
    console.warn(`The next start completes the installation: ${error.message}`);
  }
}

/** Returns false if there was no version before. Needs no space on a full disk. */
export function restorePrevious() {
  if (existsSync(PREVIOUS)) {
    if (readFileSync(PREVIOUS, 'utf8')) renameFile(PREVIOUS, CURRENT);
    else removeMarkers();
  }
  return existsSync(CURRENT);
}

export function removeMarkers() {
  for (const path of [CURRENT, PREVIOUS, INCOMPLETE]) {
    removeFile(path);
    removeFile(draftOf(path));
  }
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
  for (const folder of versionFolders()) {
    // Read for each: an installer may make another version the current one meanwhile.
    const kept = [application, currentVersion()];
    if (!kept.includes(folder) && !isRunning(folder)) tryRemove(folder);
  }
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
