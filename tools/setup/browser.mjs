// The Chromium-family browser that the program's windows and browser tests stand on.
import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
];

const { env } = process;

/** Where other systems install it, in no folder of the path. */
const places = {
  darwin: ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'].map(
    (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
  ),
  win32: [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA]
    .filter(Boolean)
    .flatMap((folder) =>
      ['Google/Chrome', 'Chromium', 'Microsoft/Edge', 'BraveSoftware/Brave-Browser'].flatMap((product) =>
        ['chrome.exe', 'msedge.exe', 'brave.exe'].map((file) => join(folder, product, 'Application', file)),
      ),
    ),
};

/** The path of the machine's browser; `ZEMBRICK_BROWSER` names another one. */
export function findBrowser() {
  if (env.ZEMBRICK_BROWSER) return env.ZEMBRICK_BROWSER;
  const inPath = (env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)));
  return [...inPath, ...(places[process.platform] ?? [])].find(canRun);
}

/** The browser's path; installs Debian's where there is none and the person may. Ends the process without one. */
export function ensureBrowser() {
  const browser = findBrowser() ?? (installFromDebian(['chromium']) ? findBrowser() : undefined);
  if (browser) return browser;
  console.error(
    'Zembrick needs a Chromium-family browser for its windows: please install Chromium, Google Chrome or Microsoft Edge.',
  );
  process.exit(1);
}

/** Tests open real windows; where there is no screen, they go to one that nobody sees. */
export function ensureScreen() {
  if (process.platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY) return;
  const found = () => (env.PATH ?? '').split(delimiter).some((folder) => canRun(join(folder, 'Xvfb')));
  if (found() || (installFromDebian(['xvfb']) && found())) return;
  console.error('Without a screen, the tests open their windows in Xvfb: please install the package xvfb.');
  process.exit(1);
}

/** True when the packages were installed; false where this is no Debian or the person may not install. */
function installFromDebian(packages) {
  if (process.getuid?.() !== 0 || !canRun('/usr/bin/apt-get')) return false;
  console.log(`Installing ${packages.join(' and ')}…`);
  const apt = (...values) =>
    spawnSync('/usr/bin/apt-get', values, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0;
  return apt('update') && apt('install', '--yes', '--no-install-recommends', ...packages);
}

function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
