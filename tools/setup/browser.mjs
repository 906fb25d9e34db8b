// Finds or installs the Chromium-family browser used for the application's windows and the browser tests.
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

/** Install locations on systems where the browser is not on the PATH. */
const installPaths = {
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

/** Returns the path of an installed browser. `ZEMBRICK_BROWSER` overrides the search. */
export function findBrowser() {
  if (env.ZEMBRICK_BROWSER) return env.ZEMBRICK_BROWSER;
  const inPath = (env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)));
  return [...inPath, ...(installPaths[process.platform] ?? [])].find(canRun);
}

/** Returns the browser's path, installing Debian's Chromium if there is none and we are root. Exits if that fails. */
export function ensureBrowser() {
  const browser = findBrowser() ?? (installFromDebian(['chromium']) ? findBrowser() : undefined);
  if (browser) return browser;
  console.error(
    'Zembrick needs a Chromium-family browser for its windows: please install Chromium, Google Chrome or Microsoft Edge.',
  );
  process.exit(1);
}

/** Tests open real windows; without a display they need Xvfb. */
export function ensureDisplay() {
  if (process.platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY) return;
  const found = () => (env.PATH ?? '').split(delimiter).some((folder) => canRun(join(folder, 'Xvfb')));
  if (found() || (installFromDebian(['xvfb']) && found())) return;
  console.error('Without a screen, the tests open their windows in Xvfb: please install the package xvfb.');
  process.exit(1);
}

/** Returns false if apt is unavailable, we are not root, or the installation fails. */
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
