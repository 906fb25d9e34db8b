// What pages may ask of the shell through their bridges, and who may ask.
import { APP_VERSION } from '#core/buildVersion.ts';
import { trusted } from './content.ts';
import type { ServerDiscovery } from './discovery/serverDiscovery.ts';
import { internetServers } from './masterList/internetServers.ts';
import type { Desktop, Sender } from './platform/platform.ts';
import type { ShellWindow, ShellWindows } from './shellWindows.ts';
import type { DesktopUpdates } from './updates.ts';

export interface RequestServices {
  readonly studio: boolean;
  readonly development: boolean;
  readonly desktop: Desktop;
  readonly updates: DesktopUpdates;
  readonly discovery: ServerDiscovery;
}

/** `from` is the window that asks. */
type Answer = (value: unknown, from: ShellWindow, windows: ShellWindows) => unknown;

/** No master list's address is longer. */
const MOST_ADDRESS = 512;

export function requestHandler(services: RequestServices) {
  const { studio, development, desktop, updates, discovery } = services;

  const gameRequests = new Map<string, Answer>([
    ['getInfo', () => ({ version: APP_VERSION, development, updates: updates.snapshot() })],
    ['discoverServers', () => discovery.scan()],
    ['internetServers', (url) => internetServers(String(url || '').slice(0, MOST_ADDRESS))],
    ['newWindow', (_, __, windows) => windows.createWindow()],
    [
      'openStudio',
      async () => {
        await desktop.launch('--studio');
        return true;
      },
    ],
    ['checkUpdates', () => updates.check()],
    ['downloadUpdate', () => updates.download()],
    ['installUpdate', () => updates.install()],
    ['reload', (_, from, windows) => (development ? windows.reloadGame(from) : undefined)],
  ]);
  const studioRequests = new Map<string, Answer>([
    [
      'dirty',
      (changed, from) => {
        from.dirty = changed === true;
      },
    ],
  ]);

  return async (
    windows: ShellWindows,
    from: ShellWindow,
    sender: Sender,
    name: string,
    [value]: readonly unknown[],
  ): Promise<unknown> => {
    const valid = windows.has(from) && sender.mainFrame && trusted(sender.url);
    const studioRequest = studioRequests.get(name);
    if (studioRequest) {
      const fromStudio = valid && studio && new URL(sender.url).pathname === '/studio.html';
      if (!fromStudio) throw new Error('Studio action denied');
      return studioRequest(value, from, windows);
    }
    const request = gameRequests.get(name);
    if (!request || !valid) throw new Error('Desktop action denied');
    return request(value, from, windows);
  };
}
