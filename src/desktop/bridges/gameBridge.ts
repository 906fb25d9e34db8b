// Runs before the code of a game page and gives it the few things it may ask of the shell.
import type { PageLink } from '../platform/platform.ts';

declare const shell: PageLink;

const gameBridge = Object.freeze({
  getInfo: () => shell.request('getInfo'),
  discoverServers: () => shell.request('discoverServers'),
  internetServers: (url?: unknown) => shell.request('internetServers', String(url ?? '')),
  newWindow: () => shell.request('newWindow'),
  openStudio: () => shell.request('openStudio'),
  checkUpdates: () => shell.request('checkUpdates'),
  downloadUpdate: () => shell.request('downloadUpdate'),
  installUpdate: () => shell.request('installUpdate'),
  reload: () => shell.request('reload'),
  onUpdate: (changed: unknown) =>
    typeof changed === 'function' ? shell.listen('update', (state) => changed(state)) : () => {},
});

// Pages of the former product look for the second name.
for (const name of ['zembrickDesktop', 'quorvaneDesktop']) {
  Object.defineProperty(globalThis, name, { value: gameBridge, enumerable: true });
}
