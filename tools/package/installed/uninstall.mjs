// Removes the installed program. What the user has added or edited stays, and so do the settings of game and Studio.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { removeFile, removeFolder } from '../../build/removeFile.mjs';
import { isConfirmed, showMessage } from './dialog.mjs';
import {
  application,
  DOWNLOADED,
  downloadFolders,
  INSTALLATION_LOCK,
  isRunning,
  removeMarkers,
  root,
  versionFolders,
} from './folders.mjs';
import { removeEmptyFolders, removeFiles } from './installation.mjs';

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
  removeFiles();
  for (const folder of [...versions, ...downloadFolders(), join(root, DOWNLOADED)]) removeFolder(folder);
  removeFile(join(root, INSTALLATION_LOCK));
  removeMarkers();
  removeEmptyFolders(root);
  const left = existsSync(root) ? ` Your own files are still in ${root}` : '';
  report(`Zembrick is uninstalled.${left}`);
  return true;
}
