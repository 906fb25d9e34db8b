// Finds or installs the Chromium-family browser used for the application's windows and the browser tests.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, readFileSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import { browserCandidates } from './platforms.mjs';

const { env } = process;
const MAX_WRAPPER_BYTES = 16_384;
/** How long other apt processes may take, in milliseconds. New cloud machines start with some. */
const MAX_APT_WAIT = 300_000;

/** Returns the paths of the installed browsers, best first. `ZEMBRICK_BROWSER` overrides the search. */
export function findBrowsers() {
  if (env.ZEMBRICK_BROWSER) return [env.ZEMBRICK_BROWSER];
  const candidates = browserCandidates(process.platform, env, homedir());
  const installed = candidates.filter((path) => canRun(path) && !wrapsSnap(path));
  const programs = installed.map(programOf);
  return installed.filter((_, index) => programs.indexOf(programs[index]) === index);
}

/** Identifies a browser that has several names, or whose folder is in the PATH twice. All Snaps link to one launcher. */
function programOf(path) {
  if (path.startsWith('/snap/')) return path;
  const { dev, ino } = statSync(path, { bigint: true });
  return `${dev} ${ino}`;
}

export const findBrowser = () => findBrowsers()[0];

/** Ubuntu's `chromium-browser` is a script that starts the Snap, or only tells how to install it. */
const wrapsSnap = (path) =>
  statSync(path).size < MAX_WRAPPER_BYTES && readFileSync(path, 'latin1').includes('exec /snap/bin/');

/** Returns the browser's path, installing Debian's Chromium if there is none and we are root. Exits if that fails. */
export function ensureBrowser() {
  const browser = findBrowser() ?? (installFromDebian(['chromium']) ? findBrowser() : undefined);
  if (browser) return browser;
  console.error(
    'Zembrick needs a Chromium-family browser for its windows: please install Chromium, Google Chrome or Microsoft Edge.',
  );
  process.exit(1);
}

/** On Linux, tests open their windows on a virtual display and send it key and mouse events. */
export function ensureDisplay() {
  if (process.platform !== 'linux') return;
  const folders = (env.PATH ?? '').split(delimiter);
  const missing = () =>
    ['Xvfb', 'xdotool'].filter((name) => !folders.some((folder) => canRun(join(folder, name))));
  if (missing().length === 0) return;
  const packages = missing().map((name) => name.toLowerCase());
  if (installFromDebian(packages) && missing().length === 0) return;
  console.error(`The tests need a virtual display and its input: please install ${packages.join(' and ')}.`);
  process.exit(1);
}

/** Returns false if apt is unavailable, we are not root, or the installation fails. */
function installFromDebian(packages) {
  if (process.getuid?.() !== 0 || !canRun('/usr/bin/apt-get')) return false;
  console.log(`Installing ${packages.join(' and ')}…`);
  const deadline = Date.now() + MAX_APT_WAIT;
  const apt = (...values) => {
    const { status, stderr } = spawnSync('/usr/bin/apt-get', values, {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
      env: { ...env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' },
    });
    // apt's DPkg::Lock::Timeout ignores the locks of its lists and downloads.
    if (status !== 0 && stderr.includes('Could not get lock') && Date.now() < deadline) {
      spawnSync('sleep', ['2']);
      return apt(...values);
    }
    process.stderr.write(stderr);
    return status === 0;
  };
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
