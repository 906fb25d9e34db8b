// Launches the installed Chromium-family browser in app mode: no tabs, no address bar, no background services.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { homedir } from 'node:os';
// Not the global: Vite empties `process.env`.
import { env } from 'node:process';
import type { Readable, Writable } from 'node:stream';
import { browserDataFolder } from './browserDataFolder.ts';
import { disableOffers } from './browserPreferences.ts';
import { Connection } from './devToolsProtocol.ts';
import type { WindowAppearance } from './platform.ts';
import { removeLockOfOldName } from './profileLock.ts';

interface BrowserSettings {
  /** Path of the browser's executable. */
  readonly browser: string;
  readonly profile: string;
  /** Window class, by which the desktop groups the windows. */
  readonly id: string;
  readonly appearance: WindowAppearance;
  readonly offScreen: boolean;
  /** Host names mapped to loopback ports. */
  readonly hosts: readonly { readonly host: string; readonly port: number }[];
}

const BASE_FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  // Most proxies refuse game servers, even those on the local network. Looking for a proxy would also delay the start.
  '--no-proxy-server',
  '--no-service-autorun',
  '--disable-background-networking',
  '--disable-breakpad',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-features=Translate,MediaRouter,GlobalMediaControls',
  '--disable-search-engine-choice-screen',
  '--disable-sync',
  '--disable-pinch',
  '--hide-crash-restore-bubble',
  // A browser that is older than the profile's last one would complain about its databases, which the game doesn't use.
  '--noerrdialogs',
  '--overscroll-history-navigation=0',
  // On Windows, the browser would restart itself, for compatibility or without administrator rights, and the connection
  // to it would be lost.
  '--edge-skip-compat-layer-relaunch',
  '--do-not-de-elevate',
  // Prevents the keyring's password prompt.
  '--password-store=basic',
  '--autoplay-policy=no-user-gesture-required',
  // In a minimised or covered window, timers would soon run only once a minute, and starting a round needs dozens.
  '--disable-background-timer-throttling',
  // Falls back to software rendering when there is no usable GPU.
  '--enable-unsafe-swiftshader',
  // After the graphics process has crashed twice, the browser would refuse WebGL to the page, even after a reload.
  '--disable-domain-blocking-for-3d-apis',
  // Hides the "unsupported command-line flag" bar that some of these flags would put across the window.
  '--test-type',
];

const dataFolder = ({ browser, profile }: BrowserSettings): string =>
  browserDataFolder(browser, profile, homedir());

export function browserFlags(settings: BrowserSettings): string[] {
  const { appearance, id, hosts, offScreen } = settings;
  const rules = hosts.map(({ host, port }) => `MAP ${host}:80 127.0.0.1:${port}`);
  return [
    ...BASE_FLAGS,
    `--user-data-dir=${dataFolder(settings)}`,
    `--class=${id}`,
    `--window-size=${appearance.width},${appearance.height}`,
    `--host-resolver-rules=${rules.join(',')}`,
    ...(offScreen ? ['--disable-backgrounding-occluded-windows'] : []),
    // A laptop with two graphics chips would draw on the slow one. Elsewhere, the page's own preference decides.
    ...(process.platform === 'win32' ? ['--force-high-performance-gpu'] : []),
    // On a Wayland-only system the browser would still try X11.
    ...(env.WAYLAND_DISPLAY && !env.DISPLAY ? ['--ozone-platform=wayland'] : []),
    // The sandbox is unavailable to root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
}

/** Where a policy keeps the shell from controlling the browser, its window shows nothing else. */
const CONTROL_REFUSED = `<style>
  @keyframes appear { from { visibility: hidden } }
  p { max-width: 36em; margin: 40vh auto; font: 1.1rem system-ui; animation: appear 1s 15s backwards }
</style>
<p>Still starting? The program needs the browser's developer tools, which schools and companies may have turned off.
Please ask the administrator of this computer, or use one of your own.`;

/** The placeholder page that a window shows before its first navigation. */
const placeholderPage = ({ appearance: { title, background }, id }: BrowserSettings): string =>
  // On Wayland, the browser names the window's class after this address up to the question mark: see `menu.mjs`. It also
  // remembers the window's position by that name, which it wouldn't find again if there were dots in it.
  `data:text/html;charset=utf-8;id=${id.replaceAll('.', '-')},<!--?-->${encodeURIComponent(
    `<!doctype html><html style="color-scheme:dark;background:${background}"><title>${title}</title>${CONTROL_REFUSED}`,
  )}`;

export interface BrowserProcess {
  readonly connection: Connection;
  /** Resolves when the process exits, for any reason. */
  readonly ended: Promise<void>;
  /** Opens another window with the placeholder page. */
  openWindow(): Promise<void>;
}

/** Starts the first browser that runs. Windows' parental controls block all but its own, Edge. */
export async function startFirst(
  browsers: readonly string[],
  settings: Omit<BrowserSettings, 'browser'>,
): Promise<BrowserProcess> {
  const failures: unknown[] = [];
  for (const browser of browsers) {
    try {
      return await startBrowser({ ...settings, browser });
    } catch (failure) {
      failures.push(failure);
    }
  }
  throw failures[0];
}

function startBrowser(settings: BrowserSettings): Promise<BrowserProcess> {
  const page = placeholderPage(settings);
  const common = browserFlags(settings);
  disableOffers(dataFolder(settings));
  removeLockOfOldName(dataFolder(settings));
  const child: ChildProcess = spawn(
    settings.browser,
    ['--remote-debugging-pipe', `--app=${page}`, ...common],
    {
      // Separate process group: Ctrl+C reaches only the shell, which then closes the windows gracefully.
      detached: process.platform !== 'win32',
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    },
  );
  const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable);
  // Only used in the error message if the browser fails to start.
  let stderrText = '';
  child.stderr?.setEncoding('utf8').on('data', (text: string) => {
    if (stderrText.length < 4000) stderrText += text;
  });
  const ended = new Promise<void>((done) => child.once('exit', () => done()));

  return new Promise((started, failed) => {
    child.once('error', failed);
    void ended.then(() => failed(new Error(`The browser ended at once: ${stderrText.trim()}`)));
    connection.send('Browser.getVersion').then(
      () =>
        started({
          connection,
          ended,
          async openWindow() {
            try {
              await handOver(settings.browser, [`--app=${page}`, ...common]);
            } catch {
              // The browser's program was removed or replaced. The running one opens a window with an address bar.
              await connection.send('Target.createTarget', { url: page, newWindow: true });
            }
          },
        }),
      () => {},
    );
  });
}

/** A second browser process with the same profile hands its window to the running one and exits. */
async function handOver(browser: string, args: readonly string[]): Promise<void> {
  const [code] = await once(spawn(browser, args, { stdio: 'ignore' }), 'exit');
  if (code !== 0) throw new Error('The browser did not open another window');
}
