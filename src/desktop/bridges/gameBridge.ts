// Preload script of game pages: exposes the shell's IPC API before the page's own code runs.
import type { PageIpc } from '../platform/platform.ts';

declare const shell: PageIpc;

const gameBridge = Object.freeze({
  getInfo: () => shell.request('getInfo'),
  discoverServers: () => shell.request('discoverServers'),
  internetServers: (url?: unknown) => shell.request('internetServers', String(url ?? '')),
  serverBanner: (url: unknown, address: unknown) =>
    shell.request('serverBanner', [String(url), String(address)]),
  newWindow: () => shell.request('newWindow'),
  openStudio: () => shell.request('openStudio'),
  checkUpdates: () => shell.request('checkUpdates'),
  downloadUpdate: () => shell.request('downloadUpdate'),
  installUpdate: () => shell.request('installUpdate'),
  reload: () => shell.request('reload'),
  onUpdate: (changed: unknown) =>
    typeof changed === 'function' ? shell.listen('update', (state) => changed(state)) : () => {},
});

// The second name is the legacy product's alias.
for (const name of ['zembrickDesktop', 'quorvaneDesktop']) {
  Object.defineProperty(globalThis, name, { value: gameBridge, enumerable: true });
}
