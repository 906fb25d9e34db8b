// Installs, starts and updates a packaged build as an ordinary user who has neither Node nor npm.
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import {
  cpSync,
  createReadStream,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { PREFERENCES_KEY } from '#client/settings/clientPreferences.ts';
import type { Release } from '#desktop/release.ts';
import { controlPage } from '#testing/browser/openGame.ts';
import { removeUsedFolder } from '#testing/browser/removeUsedFolder.ts';
import { openScreen, type Screen } from '#testing/browser/screen.ts';
import { connectTo, debuggableBrowser, removePortFile } from '#testing/browser/startProgram.ts';
import { freePort } from '#testing/network/spawnServer.ts';
import { publicKeyOf, writeFeed } from './feed.ts';
import { LINUX_SYSTEM, packLinux } from './linux.ts';
import { CHECKOUT, stage } from './stage.ts';

const NOBODY = 65_534;
/**
 * Spread into the options of `spawn`. As root, programs start under the unprivileged ids;
 * otherwise the object is empty and they run as the current user. `getuid` doesn't exist on
 * Windows, hence the optional call.
 */
const user = process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : {};
/**
 * `writeFeed` signs with this key, and `beforeAll` builds its public half into the packages, so
 * both have to come from the same pair.
 */
const privateKey = generateKeyPairSync('ed25519')
  .privateKey.export({ type: 'pkcs8', format: 'pem' })
  .toString();

const folder = mkdtempSync(join(tmpdir(), 'zembrick-package-'));
const feed = join(folder, 'feed');
const installers: Record<string, string> = {};
let server: Server;
let screen: Screen;
let home: string;
/**
 * Filled by `run` and emptied after each test.
 */
const started: ChildProcess[] = [];

/**
 * These are functions because `home` changes with each `install()`, which has to run before any of
 * them is called.
 */
const inHome = (...path: string[]) => join(home, '.local/share/zembrick', ...path);
const gameProfile = () => join(home, '.config/Zembrick');
const studioProfile = () => join(home, '.config/Zembrick Orrindel');

beforeAll(async () => {
  for (const path of ['feed', 'bin']) mkdirSync(join(folder, path));
  // Serves the files of `feed` as they are at the time of the request, so a test can replace them
  // while the game runs. A file that can't be opened fails before anything is piped, so the 404
  // header can still be sent.
  server = createServer((request, response) => {
    createReadStream(join(feed, request.url ?? ''))
      .on('error', () => response.writeHead(404).end())
      .pipe(response);
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose, so the real port is known only once the server listens. The
  // packages contain the address, which is why this comes before packing.
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const publicKey = publicKeyOf(privateKey);
  const release: Release = {
    publish: { provider: 'generic', url, useMultipleRangeRequest: false, publicKey },
  };
  // Compressing well takes ten times as long.
  vi.stubEnv('XZ_OPT', '-0 -T0');
  // Compared as text, 1.0.10 would come before 1.0.9, so this pair also shows that versions are
  // compared by number. Both are staged in the same folder, so each has to be packed before the
  // next is staged.
  for (const version of ['1.0.9', '1.0.10']) {
    stage(join(folder, 'staged'), version, release);
    installers[version] = packLinux(join(folder, 'staged'), version, feed);
  }
  // This folder becomes the whole search path of the programs in `run`: the system's commands
  // without Node and npm.
  for (const name of readdirSync('/usr/bin')) {
    if (!/^(node|nodejs|npm|npx)$/.test(name)) symlinkSync(join('/usr/bin', name), join(folder, 'bin', name));
  }
  screen = await openScreen({ ownDisplay: true });
  // `mkdtempSync` makes a folder that only its owner can enter, but the programs may run as
  // another user. The capital X lets them enter folders without making plain files executable.
  execFileSync('chmod', ['-R', 'a+rX', folder]);
});

afterEach(async () => {
  // A child that was ended by a signal also has no exit code. For that one `kill()` returns false,
  // so nothing waits for an exit event that has already passed.
  const running = started.splice(0).filter((child) => child.exitCode === null);
  await Promise.all(running.map((child) => child.kill() && once(child, 'exit')));
});
afterAll(async () => {
  vi.unstubAllEnvs();
  screen.close();
  server.close();
  await removeUsedFolder(folder);
});

/** Runs a command with the user's environment. */
function run(command: string, ...values: string[]): ChildProcess {
  // `env` replaces the environment of the tests instead of extending it, so a Node on the
  // developer's own search path can't help the program.
  const child = spawn(command, values, {
    ...user,
    cwd: home,
    env: {
      ...screen.environment,
      HOME: home,
      PATH: join(folder, 'bin'),
      ZEMBRICK_BROWSER: join(folder, 'browser'),
    },
    stdio: ['ignore', 'inherit', 'inherit'],
  });
  started.push(child);
  return child;
}

async function install(): Promise<void> {
  // The spaces and the percent sign break any script or menu entry that doesn't quote its paths.
  home = mkdtempSync(join(folder, 'ho me 50% '));
  // Without a window manager, the latest window covers the others.
  debuggableBrowser(folder, ['--disable-backgrounding-occluded-windows']);
  // When running as root, the new folder belongs to root, and the user could not install into it.
  if (user.uid) execFileSync('chown', ['-R', String(user.uid), home]);
  const [code] = await once(run('/bin/sh', join(feed, installers['1.0.9'] ?? '')), 'exit');
  expect(code).toBe(0);
}

async function openedPage(profile: string): Promise<Page> {
  const browser = await connectTo(profile);
  const pages = () => browser.contexts().flatMap((context) => context.pages());
  // The browser can be reachable before its window shows the game, so this waits for the address.
  // The page is then fetched anew, since the poll doesn't return it and the window may have closed
  // meanwhile.
  await expect.poll(() => pages()[0]?.url()).toMatch(/^http:\/\/game\./);
  const [page] = pages();
  if (!page) throw new Error('The window has closed');
  return page;
}

async function openGame(): Promise<Page> {
  // A port file from an earlier start would lead `connectTo` to a browser that is gone.
  removePortFile(gameProfile());
  run(inHome('zembrick'));
  return openedPage(gameProfile());
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Publishes a version whose installer may be that of another one. Returns the installer's path. */
function publish(version: string, installer = installers[version] ?? ''): string {
  // The feed takes the size and hash from the file as it is now. Changing the installer after this
  // call makes it differ from its signed entry.
  writeFeed(feed, version, { [LINUX_SYSTEM]: installer }, privateKey);
  return join(feed, installer);
}

/**
 * Counts unfinished update folders too, so a length of 1 also shows that no download was left
 * behind.
 */
const versions = () => readdirSync(inHome()).filter((name) => /^(1\.|update)/.test(name));

const onLinux = test.skipIf(process.platform !== 'linux');

onLinux('runs without Node and npm, and refuses an older version and a tampered one', async () => {
  await install();
  cpSync(join(CHECKOUT, 'testing/packages/maps/flat'), inHome('installed/maps/flat'), { recursive: true });
  // The signature and hash are valid and 1.0.9 is installed, so the version number alone is the
  // reason to refuse this release.
  publish('1.0.8', installers['1.0.9']);
  const page = await openGame();
  expect(await page.title()).toBe('Zembrick 1.0.9');
  await button(page, 'Orrindel').click();
  const studio = await openedPage(studioProfile());
  await studio.getByRole('link', { name: /Map Workshop/ }).waitFor();
  await studio.close();

  await button(page, 'Settings').click();
  // The game looks for an update ten seconds after its start.
  await page.getByText('You have the latest version.').waitFor();
  const installer = publish('1.0.10');
  const original = readFileSync(installer);
  // Zeroes the last 100 bytes of a copy. The size still matches the feed, so only the hash can
  // reveal the change, and `original` stays intact for restoring the file below.
  writeFileSync(installer, Buffer.from(original).fill(0, original.length - 100));
  await button(page, 'Check for updates').click();
  await button(page, 'Download update').click();
  await page.getByText('Could not download the update. Try checking again.').waitFor();
  writeFileSync(installer, original);
  expect(versions()).toHaveLength(1);

  await controlPage(page, { map: 'flat', realTime: true });
  await button(page, 'Play').click();
  await button(page, 'Start Game').click();
  await page.waitForFunction(() => __qv.input.locked && __qv.world.state === 'play');

  const masterServer = `http://127.0.0.1:${await freePort()}`;
  const server = {
    host: '127.0.0.1',
    port: await freePort(),
    map: 'flat',
    mode: 'war',
    public: true,
    masterServer,
  };
  for (const [program, settings] of Object.entries({
    master: { port: new URL(masterServer).port },
    server,
  })) {
    const config = join(home, `${program}.json`);
    writeFileSync(config, JSON.stringify(settings));
    run(inHome('zembrick'), `--${program}`, '--config', config);
  }
  const list = () => fetch(`${masterServer}/servers`).then((response) => response.json());
  const listed = { address: `127.0.0.1:${server.port}`, map: 'flat', version: '1.0.9' };
  // Until the list answers, `catch` turns the failed request into undefined, which doesn't match,
  // so the poll goes on. The array has to hold exactly this one server, though its entry may have
  // more fields.
  await expect.poll(() => list().catch(() => {})).toMatchObject({ servers: [listed] });
});

onLinux('updates and loses nothing', async () => {
  await install();
  const mine = inHome('installed/addons/mine/notes.txt');
  // Not recursive, so this also fails if the installation has not created the `addons` folder.
  mkdirSync(dirname(mine));
  writeFileSync(mine, 'My own work');
  publish('1.0.10');

  const page = await openGame();
  expect(await page.title()).toBe('Zembrick 1.0.9');
  await button(page, 'Settings').click();
  await page.getByLabel('Graphics preset').selectOption('low');
  await page.getByText('Keyboard and touch customization').click();
  await page.getByLabel('Input profile').selectOption('shooter');
  await page.locator('summary', { hasText: 'Jump' }).click();
  await page.getByLabel('Binding').selectOption('KeyJ');
  const settings = (of: Page) => of.evaluate((key) => localStorage.getItem(key), PREFERENCES_KEY);
  const saved = await settings(page);
  // Makes sure that both choices were stored before the update. Otherwise the comparison
  // afterwards could succeed with settings that were never changed.
  expect(saved).toMatch(/"low".*"KeyJ"/);
  // Listens for the exit at once, since the event would be missed if it came before somebody waits
  // for it.
  const studioEnded = once(run(inHome('zembrick'), '--studio'), 'exit');
  const studio = await openedPage(studioProfile());

  await button(page, 'Download update').click();
  // The restarted game uses the same profile, so the old port file has to go before the restart
  // writes a new one.
  removePortFile(gameProfile());
  await button(page, 'Restart and install update').click();
  const updated = await openedPage(gameProfile());
  expect(await updated.title()).toBe('Zembrick 1.0.10');
  expect(await settings(updated)).toBe(saved);
  expect(readFileSync(mine, 'utf8')).toBe('My own work');

  // The Studio still runs the old version, whose files go with it.
  await studio.getByRole('link', { name: /Logic Workshop/ }).click();
  await studio.getByRole('button', { name: 'Run test' }).waitFor();
  await studio.close();
  await Promise.all([studioEnded, updated.close()]);
  // Both programs have ended, but 1.0.9 was in use when 1.0.10 was installed and nothing has
  // started since. The start below removes it, which leaves one folder.
  expect(versions()).toHaveLength(2);
  run(inHome('zembrick'));
  await expect.poll(versions).toHaveLength(1);
});
