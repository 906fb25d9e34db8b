// The program's entries in the menu of a Linux desktop.
import { mkdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { writeAtomically } from '../../build/writeAtomically.mjs';
import { root } from './folders.mjs';

const folder = join(dirname(root), 'applications');

/** File names are the window classes on X11, by which the desktop finds the icon of a window. */
const ENTRIES = {
  'app.zembrick.game': {
    Name: 'Zembrick',
    Comment: 'Play a moddable 3D sandbox action game',
    Icon: join(root, 'icon.svg'),
    Exec: command(),
    Actions: 'uninstall',
  },
  'app.zembrick.orrindel': {
    Name: 'Zembrick Studio',
    Comment: 'Make maps, weapons, vehicles, objects, characters and rules',
    Icon: join(root, 'studio-icon.svg'),
    Exec: command('--studio'),
  },
  'app.zembrick.server': {
    Name: 'Zembrick Server',
    Comment: 'Host a dedicated server',
    Icon: join(root, 'icon.svg'),
    Exec: command('--server'),
    Terminal: 'true',
  },
};

/** The window class on Wayland: what Chromium makes of the address of its first page (`browserProcess.ts`). */
const waylandClass = (id) => `chrome-_text_html;charset=utf-8;id=${id.replaceAll('.', '-')},_!---Default`;

export function addMenuEntries() {
  mkdirSync(folder, { recursive: true });
  for (const [id, entry] of Object.entries(ENTRIES)) {
    const groups = {
      'Desktop Entry': {
        Type: 'Application',
        Categories: 'Game;',
        StartupWMClass: waylandClass(id),
        ...entry,
      },
      ...(entry.Actions && {
        'Desktop Action uninstall': { Name: 'Uninstall Zembrick', Exec: command('--uninstall') },
      }),
    };
    const lines = Object.entries(groups).flatMap(([name, values]) => [
      `[${name}]`,
      ...Object.entries(values).map(([key, value]) => `${key}=${value.replaceAll('\\', '\\\\')}`),
      '',
    ]);
    writeAtomically(join(folder, `${id}.desktop`), lines.join('\n'));
  }
}

export function removeMenuEntries() {
  for (const id of Object.keys(ENTRIES)) rmSync(join(folder, `${id}.desktop`), { force: true });
}

/**
 * The command of an entry. It begins with the shell, because some desktops look for the first word as it stands, and
 * the installation's path may need escapes.
 */
function command(...options) {
  const program = join(root, 'zembrick')
    .replace(/[\\"`$]/g, '\\$&')
    .replaceAll('%', '%%');
  return ['/bin/sh', `"${program}"`, ...options].join(' ');
}
