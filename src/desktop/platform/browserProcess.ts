// Starts the machine's Chromium-family browser as the program's windows: no tabs, no address bar, nothing of its own
// services.
import { type ChildProcess, spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import type { WindowLook } from './platform.ts';
import { Connection } from './protocol.ts';

export interface BrowserSettings {
  /** Path of the browser's executable. */
  readonly browser: string;
  readonly profile: string;
  /** Name under which the desktop groups the windows. */
  readonly id: string;
  readonly look: WindowLook;
  readonly offScreen: boolean;
  /** Host names that are answered on a loopback port instead. */
  readonly hosts: readonly { readonly host: string; readonly port: number }[];
}

const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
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
  '--overscroll-history-navigation=0',
  // Keeps the desktop's key ring from asking for a password.
  '--password-store=basic',
  '--autoplay-policy=no-user-gesture-required',
  // Where the graphics card can't be used, the game is slow instead of absent.
  '--enable-unsafe-swiftshader',
];

export function browserFlags(settings: BrowserSettings): string[] {
  const { look, profile, id, hosts, offScreen } = settings;
  const rules = hosts.map(({ host, port }) => `MAP ${host}:80 127.0.0.1:${port}`);
  return [
    ...QUIET,
    `--user-data-dir=${profile}`,
    `--class=${id}`,
    `--window-size=${look.width},${look.height}`,
    `--host-resolver-rules=${rules.join(',')}`,
    ...(offScreen ? ['--disable-backgrounding-occluded-windows'] : []),
    // Where only this screen system is there, the browser would still look for the other one.
    ...(process.env.WAYLAND_DISPLAY && !process.env.DISPLAY ? ['--ozone-platform=wayland'] : []),
    // The superuser can't have the browser's sandbox; the second flag keeps it from saying so in every window.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
  ];
}

/** The page that a window shows until it is told where to go. */
export const emptyPage = ({ title, background }: WindowLook): string =>
  `data:text/html,${encodeURIComponent(`<title>${title}</title><body style="background:${background}">`)}`;

export interface BrowserProcess {
  readonly connection: Connection;
  /** Settles when the process has ended, however it did. */
  readonly ended: Promise<void>;
  /** Opens one more window with the empty page. */
  openWindow(): Promise<void>;
}

export function startBrowser(settings: BrowserSettings): Promise<BrowserProcess> {
  const page = emptyPage(settings.look);
  const common = browserFlags(settings);
  const child: ChildProcess = spawn(
    settings.browser,
    ['--remote-debugging-pipe', `--app=${page}`, ...common],
    {
      // A process group of its own: Ctrl+C in a terminal reaches the shell alone, which closes the windows in order.
      detached: process.platform !== 'win32',
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    },
  );
  const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable);
  // Only worth reading when the browser doesn't start.
  let complaints = '';
  child.stderr?.setEncoding('utf8').on('data', (text: string) => {
    if (complaints.length < 4000) complaints += text;
  });
  const ended = new Promise<void>((done) => child.once('exit', () => done()));

  return new Promise((started, failed) => {
    child.once('error', failed);
    void ended.then(() => failed(new Error(`The browser ended at once: ${complaints.trim()}`)));
    connection.send('Browser.getVersion').then(
      () =>
        started({
          connection,
          ended,
          openWindow: () => handOver(settings.browser, [`--app=${page}`, ...common]),
        }),
      () => {},
    );
  });
}

/** A second start with the same profile ends at once and leaves its window to the running browser. */
function handOver(browser: string, args: readonly string[]): Promise<void> {
  return new Promise((done, failed) => {
    const child = spawn(browser, args, { stdio: 'ignore' });
    child.once('error', failed);
    child.once('exit', (code) => {
      if (code === 0) done();
      else failed(new Error('The browser did not open another window'));
    });
  });
}
