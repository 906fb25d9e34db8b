// `Platform` implementation that needs no bundled runtime: the installed Chromium-family browser shows the windows, and
// this process serves them.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { BrowserDesktop } from './browserDesktop.ts';
import { startFirst } from './browserProcess.ts';
import { SECRET_COOKIE, serveContent } from './contentServer.ts';
import type { RunningProgram } from './feedUpdater.ts';
import { fetchFile } from './fetchFile.ts';
import { grant } from './permissions.ts';
import type { Platform, UpdateClient } from './platform.ts';
import { browserHost } from './privateAddress.ts';
import { lockProfile, type ProfileLock } from './profileLock.ts';
import { StorageBackup } from './storageBackup.ts';

interface BrowserPlatformSettings {
  /** Paths of the installed browsers, best first. */
  readonly browsers: readonly string[];
  /** This process's entry module, used to relaunch it. */
  readonly main: string;
  /** Directory of the scripts injected into pages. */
  readonly scripts: string;
  readonly environment: Readonly<Record<string, string | undefined>>;
  /** Where an installed build keeps its content folders. Absent in a checkout. */
  readonly resources?: string | undefined;
  /** Absent if there is no update feed. */
  readonly createUpdater?: ((program: RunningProgram) => UpdateClient) | undefined;
}

export function browserPlatform(settings: BrowserPlatformSettings): Platform {
  const { resources, createUpdater } = settings;
  let held: ProfileLock | undefined;
  let desktop: BrowserDesktop | undefined;
  const ended = new AbortController();
  return {
    packaged: resources !== undefined,
    resources: resources ?? '',
    updater: createUpdater?.({ quit: () => desktop?.requestQuit(), ended: ended.signal }),
    appData: appDataFolder(settings.environment),
    fetchFile,
    async lock(profile, launched) {
      held = await lockProfile(profile, launched);
      return held !== undefined;
    },
    async start(program) {
      const server = await serveContent(program.schemes, program.content);
      const hosts = program.schemes.map((scheme) => ({ host: browserHost(scheme), port: server.port }));
      const browser = await startFirst(settings.browsers, {
        profile: program.profile,
        id: program.id,
        appearance: program.window,
        offScreen: program.offScreen,
        hosts,
      });
      void browser.ended.then(() => {
        server.close();
        ended.abort();
      });
      const [storage] = await Promise.all([
        StorageBackup.open(program.profile, `http://${hosts[0]?.host}`),
        browser.connection.send('Storage.setCookies', {
          cookies: hosts.map(({ host }) => ({
            name: SECRET_COOKIE,
            value: server.secret,
            domain: host,
            path: '/',
            httpOnly: true,
            sameSite: 'Strict',
          })),
        }),
        ...program.schemes.map((scheme) => {
          const page = `${scheme}://game/`;
          return grant(browser.connection, page, program.permits);
        }),
      ]);
      desktop = new BrowserDesktop(browser, program, {
        scripts: settings.scripts,
        payloads: server.payloads,
        content: server.content,
        // Most systems hide the folder of an installation.
        places: resources === undefined ? [] : [{ name: 'Packages', path: resources }],
        storage,
        launch: (argument) => launchAgain(settings.main, argument),
        onQuit: () => held?.stopAccepting(),
      });
      await desktop.ready;
      return desktop;
    },
  };
}

function appDataFolder(environment: Readonly<Record<string, string | undefined>>): string {
  if (process.platform === 'win32') return environment.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return environment.XDG_CONFIG_HOME || join(homedir(), '.config');
}

async function launchAgain(main: string, argument: string): Promise<void> {
  const child = spawn(process.execPath, [main, argument], { detached: true, stdio: 'ignore' });
  await once(child, 'spawn');
  child.unref();
}
