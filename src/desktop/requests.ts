// Handlers for the IPC requests that pages send through their bridges, with the sender check.
import { APP_VERSION } from '#core/buildVersion.ts';
import { trusted } from './content.ts';
import { serverBanner } from './discovery/serverBanner.ts';
import type { ServerDiscovery } from './discovery/serverDiscovery.ts';
import { WORKSHOPS } from './files/workshops.ts';
import { internetServers } from './masterList/internetServers.ts';
import { fileErrorMessage } from './platform/fileErrors.ts';
import type { Desktop, Sender } from './platform/platform.ts';
import type { ShellWindow, ShellWindows } from './shellWindows.ts';
import type { DesktopUpdates } from './updates.ts';

interface RequestServices {
  readonly studio: boolean;
  readonly development: boolean;
  readonly desktop: Desktop;
  readonly updates: DesktopUpdates;
  readonly discovery: ServerDiscovery;
}

/** `from` is the requesting window. */
type RequestHandler = (value: unknown, from: ShellWindow, windows: ShellWindows) => unknown;

type StudioRequestHandler = (values: readonly unknown[], from: ShellWindow) => unknown;

const STUDIO_REQUESTS = new Map<string, StudioRequestHandler>([
  [
    'dirty',
    ([changed], from) => {
      from.dirty = changed === true;
    },
  ],
  ['open', (_, { files }) => files?.map.open()],
  ['acceptOpen', (_, { files }) => files?.map.acceptOpen()],
  ['newDocument', (_, { files }) => files?.map.newDocument()],
  ['save', ([text, saveAs], { files }) => files?.map.save(text, saveAs === true)],
  ['importBsp', (_, { files }) => files?.map.importBsp()],
  ['sourceContent', (_, { files }) => files?.map.sourceContent()],
  ...WORKSHOPS.flatMap(({ kind }): [string, StudioRequestHandler][] => [
    [`${kind}Open`, (_, { files }) => files?.projects.get(kind)?.open()],
    [`${kind}Save`, ([text, fileName], { files }) => files?.projects.get(kind)?.save(text, fileName)],
    [`${kind}Export`, ([text], { files }) => files?.projects.get(kind)?.export(text)],
  ]),
]);

const MAX_MASTER_URL_LENGTH = 512;

export function requestHandler(services: RequestServices) {
  const { studio, development, desktop, updates, discovery } = services;

  const gameRequests = new Map<string, RequestHandler>([
    ['getInfo', () => ({ version: APP_VERSION, development, updates: updates.snapshot() })],
    ['discoverServers', () => discovery.scan()],
    ['internetServers', (url) => internetServers(String(url || '').slice(0, MAX_MASTER_URL_LENGTH))],
    ['serverBanner', (pair) => (Array.isArray(pair) ? serverBanner(pair[0], pair[1]) : '')],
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

  return async (
    windows: ShellWindows,
    from: ShellWindow,
    sender: Sender,
    name: string,
    values: readonly unknown[],
  ): Promise<unknown> => {
    const valid = windows.has(from) && sender.mainFrame && trusted(sender.url);
    const studioRequest = STUDIO_REQUESTS.get(name);
    if (studioRequest) {
      const fromStudio = valid && studio && new URL(sender.url).pathname === '/studio.html';
      if (!fromStudio) throw new Error('Studio action denied');
      try {
        return await studioRequest(values, from);
      } catch (error) {
        throw new Error(fileErrorMessage(error), { cause: error });
      }
    }
    const request = gameRequests.get(name);
    if (!request || !valid) throw new Error('Desktop action denied');
    return request(values[0], from, windows);
  };
}
