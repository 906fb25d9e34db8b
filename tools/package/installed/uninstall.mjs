// Removes the installed program. What the user has added or edited stays, and so do the settings of game and Studio.
import { existsSync, readdirSync, readFileSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { removeBundledContent, removeSynced } from '../../build/bundledContent.mjs';
import { isConfirmed, showMessage } from './dialog.mjs';
import {
  application,
  downloadFolders,
  INSTALLATION_LOCK,
  isRunning,
  root,
  versionFolders,
} from './folders.mjs';
import { removeMenuEntries } from './menu.mjs';

/** Windows' uninstaller has a window of its own, which shows what is printed. */
const report = process.platform === 'win32' ? console.log : showMessage;

/** Returns false if the program stays installed. */
export function uninstall() {
  // Windows can't remove the version that runs this; its uninstaller checks and removes that one.
  const versions = versionFolders().filter(
    (folder) => process.platform !== 'win32' || folder !== application,
  );
  if (versions.some(isRunning)) {
    report('Zembrick is still open. Close the game, the Studio and the server, then uninstall it again.');
    return false;
  }
  if (!isConfirmed('Uninstall Zembrick? Your own packages and your settings stay.', 'Uninstall'))
    return false;
  const [used, original] = [root, application].map((folder) => join(folder, 'server/server.json'));
  if (existsSync(used) && readFileSync(used).equals(readFileSync(original))) rmSync(used);
  removeBundledContent(join(root, 'installed'));
  removeSynced(root);
  removeMenuEntries();
  const own = ['current', INSTALLATION_LOCK].map((name) => join(root, name));
  for (const path of [...versions, ...downloadFolders(), ...own])
    rmSync(path, { recursive: true, force: true });
  removeEmptyFolders(root);
  const left = existsSync(root) ? ` Your own files are still in ${root}` : '';
  report(`Zembrick is uninstalled.${left}`);
  return true;
}

function removeEmptyFolders(folder) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (entry.isDirectory()) removeEmptyFolders(join(folder, entry.name));
  }
  if (readdirSync(folder).length === 0) rmdirSync(folder);
}
