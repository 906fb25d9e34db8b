// Messages for a person who clicked a menu entry, and so has no terminal to read them in. The first dialog program that
// is installed shows them.
import { spawnSync } from 'node:child_process';

const isWindows = process.platform === 'win32';
/** On Windows, a program that was started from the menu has a hidden console. */
const hasTerminal = !isWindows && process.stdout.isTTY === true;

const WINDOWS_DIALOG =
  "Add-Type -AssemblyName System.Windows.Forms; [System.Windows.Forms.MessageBox]::Show($env:MESSAGE, 'Zembrick')";

export function showMessage(text) {
  console.log(text);
  if (hasTerminal) return;
  if (isWindows) {
    const env = { ...process.env, MESSAGE: text };
    spawnSync('powershell', ['-NoProfile', '-Command', WINDOWS_DIALOG], { stdio: 'ignore', env });
    return;
  }
  runFirst([
    ['zenity', '--info', '--no-markup', '--title=Zembrick', `--text=${text}`],
    ['kdialog', '--title', 'Zembrick', '--msgbox', text],
    ['xmessage', '-center', text],
    ['notify-send', 'Zembrick', text],
  ]);
}

/** Returns false if the user declines. A command that was typed needs no confirmation. */
export const isConfirmed = (question, action) =>
  hasTerminal ||
  runFirst([
    ['zenity', '--question', '--no-markup', '--title=Zembrick', `--ok-label=${action}`, `--text=${question}`],
    ['kdialog', '--title', 'Zembrick', '--yes-label', action, '--no-label', 'Cancel', '--yesno', question],
    ['xmessage', '-center', '-buttons', `${action}:0,Cancel:1`, question],
  ]);

function runFirst(dialogs) {
  for (const [command, ...values] of dialogs) {
    const { error, status } = spawnSync(command, values, { stdio: 'ignore' });
    if (!error) return status === 0;
  }
  return true;
}
