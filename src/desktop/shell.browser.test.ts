import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { MACHINE_NETWORK } from '#session/servers/network.node.ts';
import { clickDialogButton } from '#testing/browser/clickDialogButton.ts';
import { disableDrawing } from '#testing/browser/gamePage.ts';
import { HEADLESS_FLAGS } from '#testing/browser/launchBrowser.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { realInput } from '#testing/browser/realInput.ts';
import { removeUsedFolder } from '#testing/browser/removeUsedFolder.ts';
import {
  connectTo,
  debuggableBrowser,
  type ProgramOptions,
  type StartedProgram,
  startProgram,
} from '#testing/browser/startProgram.ts';

let folder: string;
let program: StartedProgram | undefined;

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-shell-'));
});
afterAll(() => removeUsedFolder(folder));
afterEach(async () => {
  await program?.close();
  program = undefined;
});

async function start(options?: ProgramOptions): Promise<StartedProgram> {
  program = await startProgram(options);
  return program;
}

test('a second launch is handed over, and preferences outlive the program', async () => {
  const profile = join(folder, 'kept');
  const first = await start({ profile });
  await first.page.evaluate(`localStorage.setItem('volume', '0.4')`);
  expect(await first.launchAgain()).toBe(0);
  const opened = await first.nextPage((page) => page !== first.page && page.url() === first.page.url());
  // Windows of one profile share local storage.
  expect(await opened.evaluate(`localStorage.getItem('volume')`)).toBe('0.4');
  await first.close();
  expect(await first.ended).toBe(0);

  const second = await start({ profile });
  expect(await second.page.evaluate(`localStorage.getItem('volume')`)).toBe('0.4');
});

test.runIf(process.platform === 'linux')(
  'a key binding survives a kill and a change of browsers',
  async () => {
    const profile = join(folder, 'lost');
    const first = await start({ profile, ownDisplay: true });
    await first.page.evaluate(disableDrawing);
    const user = await realInput(first.page, first);
    const click = async (target: Locator): Promise<void> => {
      await target.scrollIntoViewIfNeeded();
      await user.click(target);
    };
    await click(first.page.getByRole('button', { name: 'Settings' }));
    await click(first.page.getByText('Keyboard and touch customization'));
    await click(first.page.locator('summary', { hasText: 'Camera view' }));
    await click(first.page.getByRole('combobox', { name: 'Binding' }));
    await user.press('j');
    await user.press('Return');
    const copy = join(profile, 'localStorage.json');
    await expect.poll(() => existsSync(copy) && readFileSync(copy, 'utf8')).toContain('KeyJ');
    first.shell.kill('SIGKILL');
    await first.close();

    const next = mkdtempSync(join(folder, 'next-'));
    copyFileSync(copy, join(next, 'localStorage.json'));
    // The browser can't open this database, nor one of a newer browser.
    mkdirSync(join(next, 'Default/Web Data'), { recursive: true });
    const { page, display } = await start({ profile: next, ownDisplay: true });
    expect(await page.evaluate('JSON.stringify(localStorage)')).toContain('KeyJ');
    const search = ['search', '--onlyvisible', '--name', 'Profile error'];
    const messages = spawnSync('xdotool', search, { env: { ...process.env, ...display }, encoding: 'utf8' });
    expect(messages.stdout).toBe('');
  },
);

test('legacy local storage is migrated without overwriting newer keys', async () => {
  const profile = join(folder, 'former');
  const before = await start({ profile });
  await before.page.evaluate(`localStorage.setItem('both', 'new')`);
  // A script has no icon of its own, so the browser looks for one.
  expectPageErrors(/favicon\.ico/);
  await before.page.goto('http://game.quorvane.localhost/js/game.js');
  await before.page.evaluate(
    `localStorage.setItem('both', 'old'), localStorage.setItem('name', 'Ada "A" O\u2028Neil')`,
  );
  await before.close();
  rmSync(join(profile, '.zembrick-origin-storage-v1'));

  const { page } = await start({ profile });
  expect(await page.evaluate(`[localStorage.getItem('both'), localStorage.getItem('name')]`)).toEqual([
    'new',
    'Ada "A" O\u2028Neil',
  ]);
  expect(existsSync(join(profile, '.zembrick-origin-storage-v1'))).toBe(true);
});

test('the page has its bridge and nothing else of the shell', async () => {
  expectPageErrors(/Blocked opening 'https:\/\/example\.com\/' in a new window/);
  const { page } = await start();
  const found = await page.evaluate(`(async () => ({
    info: await zembrickDesktop.getInfo(),
    same: zembrickDesktop === quorvaneDesktop,
    frozen: Object.isFrozen(zembrickDesktop),
    methods: Object.keys(zembrickDesktop).length,
    noFunction: zembrickDesktop.onUpdate(5)(),
    denied: await zembrickDesktop.internetServers('http://x').then((list) => list.warnings),
    banner: await zembrickDesktop.serverBanner('file:///etc/hostname', ''),
    line: typeof shellMessage,
    secure: isSecureContext,
    title: document.title,
    cookie: document.cookie,
    popup: String(window.open('https://example.com/')),
  }))()`);
  expect(found).toMatchObject({
    info: { development: true, updates: { state: 'development', enabled: false } },
    same: true,
    frozen: true,
    methods: 11,
    denied: ['Internet server list URL must be https.'],
    banner: '',
    line: 'undefined',
    secure: true,
    title: 'Zembrick — Local Development',
    cookie: '',
    popup: 'null',
  });

  // A script that corrupts an IPC message only loses the response.
  await page.evaluate(`(() => {
    const { stringify } = JSON;
    for (const message of ['null', '{', '{"key":"map"}']) {
      JSON.stringify = () => message;
      zembrickDesktop.getInfo();
    }
    JSON.stringify = stringify;
  })()`);
  expect(await page.evaluate('zembrickDesktop.getInfo()')).toMatchObject({ development: true });

  // A child frame is denied even though it has the same origin.
  const inFrame = await page.evaluate(`(() => {
    const frame = document.createElement('iframe');
    document.body.append(frame);
    return frame.contentWindow.zembrickDesktop.getInfo().catch((error) => error.message);
  })()`);
  expect(inFrame).toBe('Desktop action denied');

  const denied = page.waitForEvent('requestfailed');
  await page.evaluate(`location.href = 'https://example.com/'`);
  expect((await denied).url()).toBe('https://example.com/');
  expect(page.url()).toBe('http://game.zembrick.localhost/index.html');
});

test('an ordinary user gets a window with no warning bar from the browser', async () => {
  const { page } = await start({ unprivileged: true });
  // The bar slides in during the window's first frames, and is over 50 pixels high.
  await page.evaluate(`new Promise((done) => {
    const frame = (left) => (left > 0 ? requestAnimationFrame(() => frame(left - 1)) : done());
    frame(60);
  })`);
  expect(await page.evaluate('outerHeight - innerHeight')).toBeLessThan(45);
});

test('the window leaves the task bar of a small screen free', async () => {
  const screen = "'--screen-info={1280x720 workAreaBottom=48}'";
  const browser = debuggableBrowser(folder, [...HEADLESS_FLAGS, screen]);
  const { page } = await start({ ownDisplay: true, environment: { ZEMBRICK_BROWSER: browser } });
  expect(await page.evaluate('[screenY, outerWidth, outerHeight]')).toEqual([0, 1280, 672]);
});

test.runIf(process.platform === 'linux')('the window opens where it was when it was closed', async () => {
  const profile = join(folder, 'moved');
  const { page, close } = await start({ profile, ownDisplay: true });
  const devtools = await page.context().newCDPSession(page);
  const { windowId } = await devtools.send('Browser.getWindowForTarget');
  await devtools.send('Browser.setWindowBounds', { windowId, bounds: { left: 90, top: 60 } });
  await expect.poll(() => page.evaluate('screenX')).toBe(90);
  await close();
  const next = await start({ profile, ownDisplay: true });
  expect(await next.page.evaluate('[screenX, screenY]')).toEqual([90, 60]);
});

test('hostile addresses get 404', async () => {
  expectPageErrors(/404/);
  const { page } = await start();
  const statuses = await page.evaluate(`Promise.all([
    '/index.html', '/js/game.js', '/package.json', '/js/%2e%2e/package.json', '/js/..%5cpackage.json',
    '/addons//etc/passwd', '/js/%00', '/js/%zz', '/.build.json',
  ].map((path) => fetch(path).then((response) => response.status)))`);
  expect(statuses).toEqual([200, 200, ...Array(7).fill(404)]);
  expect(
    await page.evaluate(`fetch('/index.html', { method: 'POST' }).then((response) => response.status)`),
  ).toBe(404);
});

test("the main menu opens the Studio's workspace chooser, and quits", async () => {
  const profile = mkdtempSync(join(folder, 'studio-'));
  const { page, ended } = await start({ environment: { ZEMBRICK_STUDIO_USER_DATA: profile } });
  await page.getByRole('button', { name: 'Orrindel' }).click();
  const studio = await connectTo(profile);
  const windows = () => studio.contexts().flatMap((context) => context.pages());
  try {
    await expect.poll(() => windows()[0]?.url()).toMatch(/\/studio\.html$/);
    await windows()[0]
      ?.getByRole('link', { name: /Map Workshop/ })
      .waitFor();
  } finally {
    // The Studio is a program of its own, and ends with its last window.
    await Promise.all(windows().map((window) => window.close()));
    await expect.poll(() => studio.isConnected()).toBe(false);
  }
  const quit = page.getByRole('button', { name: 'Quit' });
  // The window may be gone before the click is confirmed.
  await quit.click().catch(() => {});
  expect(await ended).toBe(0);
});

test('closing a Studio window with unsaved changes prompts first', async () => {
  const { page, nextPage, ended } = await start({ studio: true });
  // `beforeunload` only prompts after a user gesture.
  await page.mouse.click(20, 20);
  await page.evaluate('zembrickStudio.dirty(true)');
  await page.keyboard.press('F5');
  await page.evaluate('globalThis.untouched = true');

  // The shell handles the `beforeunload` dialog; the test must not.
  page.on('dialog', () => {});
  const close = () => page.close({ runBeforeUnload: true });
  await close();
  const question = await nextPage((other) => other !== page);
  await clickDialogButton(question, 'Keep editing');
  expect(await page.evaluate('untouched')).toBe(true);

  await expect.poll(() => question.isClosed()).toBe(true);
  await close();
  const again = await nextPage((other) => other !== page && other !== question);
  await clickDialogButton(again, 'Discard and close');
  expect(await ended).toBe(0);
});

test.runIf(process.platform === 'linux')("the browser's own keys do nothing", async () => {
  const studio = await start({ studio: true, ownDisplay: true });
  const user = await realInput(studio.page, studio);
  await user.click(studio.page.locator('h1'));
  await studio.page.evaluate(`globalThis.keys = [];
    addEventListener('keydown', (event) => keys.push(event.key + ' ' + event.defaultPrevented));`);
  for (const key of ['ctrl+c', 'ctrl+Delete', 'ctrl+shift+c', 'ctrl+shift+Delete', 'XF86Reload']) {
    await user.press(key);
  }
  const pressed = () =>
    studio.page.evaluate(`globalThis.keys?.filter((key) => !/^(Control|Shift)/.test(key))`);
  await expect
    .poll(pressed)
    .toEqual(['c false', 'Delete false', 'C true', 'Delete true', 'BrowserRefresh true']);
  const actsInRussian = (key: string, code: string) =>
    studio.page.evaluate(
      `dispatchEvent(new KeyboardEvent('keydown', { key: '${key}', code: '${code}', ctrlKey: true, cancelable: true }))`,
    );
  expect([await actsInRussian('м', 'KeyV'), await actsInRussian('з', 'KeyP')]).toEqual([true, false]);
});

test('closing the terminal asks about unsaved changes, and leaves the program working', async () => {
  const exitCode = join(folder, 'exitCode');
  const { page, nextPage, shell } = await start({
    studio: true,
    wrap: (start) => [
      'script',
      '--quiet',
      '--command',
      `(trap '' HUP; ${start}; echo $? > '${exitCode}'); true`,
      '/dev/null',
    ],
  });
  await page.mouse.click(20, 20);
  await page.evaluate('zembrickStudio.dirty(true)');
  page.on('dialog', () => {});
  // The terminal ends with the process that runs it.
  shell.kill('SIGKILL');
  const question = await nextPage((other) => other !== page);
  await clickDialogButton(question, 'Discard and close');
  await expect.poll(() => existsSync(exitCode) && readFileSync(exitCode, 'utf8')).toBe('0\n');
});

test('a crashed page says that its unsaved changes are lost, and its window closes', async () => {
  const { page, nextPage, shell, ended } = await start({ studio: true });
  await page.mouse.click(20, 20);
  await page.evaluate('zembrickStudio.dirty(true)');
  const session = await page.context().newCDPSession(page);
  session.send('Page.crash').catch(() => {});
  const message = await nextPage((other) => other !== page);
  await message.getByText('Your saved settings are kept. Unsaved changes are lost.').waitFor();
  shell.kill();
  expect(await ended).toBe(0);
});

test('the game starts although the network changes meanwhile', async () => {
  const { page } = await start();
  // The browser then fails all requests, also those to the shell.
  await page.context().setOffline(true);
  await page.reload({ waitUntil: 'commit' });
  await page.waitForFunction(() => '__qv' in globalThis);
});

test.runIf(process.platform === 'linux')("servers are joined without the system's proxy", async () => {
  const requests: string[] = [];
  const server = createServer((socket) => {
    socket.on('error', () => {});
    socket.once('data', (data) => {
      requests.push(String(data).split('\r\n', 1)[0] ?? '');
      socket.destroy();
    });
  });
  await once(server.listen(0, '0.0.0.0'), 'listening');
  try {
    const { port } = server.address() as AddressInfo;
    const proxy = `http://127.0.0.1:${port}`;
    // Desktops have settings of their own for it.
    const environment = { http_proxy: proxy, https_proxy: proxy, no_proxy: '', XDG_CURRENT_DESKTOP: '' };
    const { page } = await start({ environment });
    // Browsers never use a proxy for loopback addresses.
    const address = MACHINE_NETWORK.interfaces().find(({ internal }) => !internal)?.address ?? '127.0.0.1';
    expectPageErrors(/WebSocket connection/);
    await page.evaluate(`void new WebSocket('ws://${address}:${port}/')`);
    await expect.poll(() => requests).toEqual(['GET / HTTP/1.1']);
  } finally {
    server.close();
  }
});

test('the game opens in another browser if parental controls block the first', async () => {
  const refused = import.meta.filename;
  const browsers = [refused, '/bin/false', debuggableBrowser(folder, HEADLESS_FLAGS)];
  const { page } = await start({ environment: { ZEMBRICK_BROWSER: browsers.join('\n') } });
  expect(await page.title()).toContain('Zembrick');
});

test('the shell still asks and quits once the browser has been uninstalled', async () => {
  const browser = debuggableBrowser(folder);
  const { page, nextPage, shell, ended } = await start({
    studio: true,
    environment: { ZEMBRICK_BROWSER: browser },
  });
  rmSync(browser);
  await page.mouse.click(20, 20);
  await page.evaluate('zembrickStudio.dirty(true)');
  page.on('dialog', () => {});
  shell.kill();
  const question = await nextPage((other) => other !== page);
  await clickDialogButton(question, 'Discard and close');
  expect(await ended).toBe(0);
});

test('a web link that is dropped on a page or a dialog opens no window', async () => {
  const { page, pages, nextPage } = await start({ studio: true });
  const drop = async (target: Page): Promise<void> => {
    const session = await target.context().newCDPSession(target);
    const link = { mimeType: 'text/uri-list', data: 'https://example.com/' };
    const data = { items: [link], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x: 300, y: 20, data });
    }
  };
  await drop(page);
  const ask = () => void page.evaluate('void zembrickStudio.open()');
  ask();
  const dialog = await nextPage((other) => other !== page);
  await dialog.getByText('Open Zembrick map').waitFor();
  await drop(dialog);
  await clickDialogButton(dialog, 'Cancel');
  await expect.poll(pages).toEqual([page]);
});
