// Messages for a person who clicked a menu entry, and so has no terminal to read them in. The first dialog program that
// is installed shows them.
import { spawnSync } from 'node:child_process';

const hasTerminal = process.stdout.isTTY === true;

export function showMessage(text) {
  console.log(text);
  if (hasTerminal) return;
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
