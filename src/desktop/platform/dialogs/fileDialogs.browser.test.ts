/*
 * Tests the file dialogs in a real browser, from the call on `desktop.dialogs` to the path it
 * resolves to. `beforeAll` starts one desktop with one window for all tests, and Playwright
 * connects to the same browser to act as the user. A test starts a dialog without awaiting it,
 * gets its page from `dialog()`, uses it, and only then awaits the choice. The tests depend on
 * their order, because a dialog opens in the folder of an earlier choice and files or folders made
 * before are still there.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { clickDialogButton } from '#testing/browser/clickDialogButton.ts';
import { composeWord } from '#testing/browser/composeWord.ts';
import { removeUsedFolder } from '#testing/browser/removeUsedFolder.ts';
import { openScreen, type Screen } from '#testing/browser/screen.ts';
import { connectTo, debuggableBrowser } from '#testing/browser/startProgram.ts';
import { GAME, windowAppearance } from '../../program.ts';
import { browserPlatform } from '../browserPlatform.ts';
import type { BrowserWindow } from '../browserWindow.ts';
import type { Desktop, DesktopWindow } from '../platform.ts';

/**
 * These are built scripts, so a change to their sources has no effect here before the next build.
 */
const scripts = resolve(import.meta.dirname, '../../../../dist/js/desktop');
/**
 * The minimum has to stay below the 680 by 380 to which a later test shrinks the window.
 */
const appearance = { ...windowAppearance(GAME, false, ''), minWidth: 500, minHeight: 300 };
const filter = { name: 'Zembrick map', extensions: ['zbm'] };

let folder: string;
let maps: string;
let packages: string;
let screen: Screen;
let desktop: Desktop;
let window: DesktopWindow;
let browser: Browser;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-dialogs-'));
  const home = join(folder, 'home');
  packages = join(folder, 'installed');
  maps = join(home, 'Documents');
  mkdirSync(join(maps, 'old'), { recursive: true });
  mkdirSync(packages);
  // The upper-case extension shows that the filter ignores case, and `notes.txt` is there to be
  // left out of the lists.
  for (const file of ['Harbour.zbm', 'notes.txt', 'old/Castle.ZBM']) writeFileSync(join(maps, file), '');
  screen = await openScreen({ ownDisplay: true });
  // This has to come before the platform starts: the first dialog opens in the Documents folder of
  // whatever home the environment names.
  for (const [name, value] of Object.entries({ ...screen.environment, HOME: home, USERPROFILE: home })) {
    vi.stubEnv(name, value);
  }
  const platform = browserPlatform({
    browsers: [debuggableBrowser(folder)],
    main: '',
    scripts,
    environment: {},
    resources: packages,
  });
  const profile = join(folder, 'profile');
  desktop = await platform.start({
    name: GAME.name,
    id: GAME.id,
    profile,
    window: appearance,
    schemes: ['zembrick'],
    content: async () => new Response('<title>Page</title>', { headers: { 'Content-Type': 'text/html' } }),
    permits: () => false,
    offScreen: false,
    developerTools: false,
  });
  const nothing = () => {};
  window = await desktop.openWindow({
    bridge: join(scripts, 'gameBridge.js'),
    keys: [],
    events: {
      mayNavigate: () => true,
      popupRequested: nothing,
      request: nothing,
      loading: nothing,
      crashed: nothing,
      closed: nothing,
    },
  });
  await window.load('zembrick://game/');
  browser = await connectTo(profile);
});

afterAll(async () => {
  // If `beforeAll` fails halfway, some of these are still undefined. The browser's profile lies
  // inside `folder`, so the browser has to quit before the folder is removed.
  await desktop?.quit();
  screen?.close();
  vi.unstubAllEnvs();
  await removeUsedFolder(folder);
});

/** Dialogs of earlier tests, whose pages may still be listed while they close. */
const earlier = new Set<Page>();

/** The open dialog's page, once it has listed a folder. */
async function dialog(): Promise<Page> {
  // Dialog pages are recognised by their `data:` address, which tells them apart from the page of
  // the window.
  const find = () =>
    browser
      .contexts()
      .flatMap((context) => context.pages())
      .find((page) => page.url().startsWith('data:') && !earlier.has(page));
  await expect.poll(find).toBeDefined();
  const page = find() as Page;
  // A page is handed out only once. A test has to keep the one it got, since another call waits
  // for the next dialog.
  earlier.add(page);
  await page.locator('.path:not(:empty)').waitFor();
  return page;
}
/** The second click of a double click whose first click has already been answered. */
async function clickAgain(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).hover();
  // The press is marked as the second of a double click without a first one before it. This is
  // what a page receives if its content changed between the two clicks.
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
}
const listed = (page: Page) => page.locator('ol button').allTextContents();

test('opens a file that fits, from any folder', async () => {
  const chosen = desktop.dialogs.openFile(window, { title: 'Open Zembrick map', filter });
  const page = await dialog();
  expect(await listed(page)).toEqual(['old', 'Harbour.zbm']);
  await clickDialogButton(page, 'old');
  await expect.poll(() => listed(page)).toEqual(['Castle.ZBM']);
  // After the first click on "old", "Castle.ZBM" is what lies under the pointer. The second click
  // must not select it, so the name stays empty.
  await clickAgain(page, 'Castle.ZBM');
  expect(await page.getByRole('textbox').inputValue()).toBe('');
  await clickDialogButton(page, 'Castle.ZBM');
  await clickDialogButton(page, 'Open');
  expect(await chosen).toBe(join(maps, 'old/Castle.ZBM'));

  const next = desktop.dialogs.openFile(window, { title: 'Open Zembrick map', filter });
  // This dialog starts in `old`, where the last file was chosen. A double click on a file chooses
  // it without the Open button.
  await (await dialog()).getByRole('button', { name: 'Castle.ZBM' }).dblclick();
  expect(await next).toBe(join(maps, 'old/Castle.ZBM'));
});

test("keeps the browser's own keys from acting, but not those that edit a text", async () => {
  const chosen = desktop.dialogs.openFile(window, { title: 'Open Zembrick map', filter });
  const page = await dialog();
  // Records the keys whose default action no earlier listener has prevented, which are those the
  // browser would still act on.
  await page.evaluate(`globalThis.acting = [];
    addEventListener('keydown', (event) => event.defaultPrevented || acting.push(event.key));`);
  for (const key of ['F1', 'F5', 'Control+s', 'Control+Shift+C', 'Control+Shift+Delete']) {
    await page.keyboard.press(key);
  }
  for (const key of ['Control+c', 'Control+Delete', 'd']) await page.keyboard.press(key);
  // `dispatchEvent` returns false if a listener prevented the default, which is possible only for
  // a cancelable event.
  const send = (key: object) =>
    page.evaluate(
      `dispatchEvent(new KeyboardEvent('keydown', ${JSON.stringify({ ...key, cancelable: true })}))`,
    );
  // Save and copy on a Russian keyboard.
  for (const [key, code] of Object.entries({ ы: 'KeyS', с: 'KeyC' }))
    await send({ key, code, ctrlKey: true });
  // Pressing a combination such as Control+s also sends a keydown for each modifier, and these
  // don't matter here.
  const acting = await page.evaluate(`acting.filter((key) => !/^(Control|Shift)$/.test(key))`);
  // The last entry is the Cyrillic letter, not the Latin "c" at the start. Its `key` is no Latin
  // letter, so only `code` can tell that it means copy.
  expect(acting).toEqual(['c', 'Delete', 'd', 'с']);
  // It would also open the browser's task manager.
  expect(await send({ key: 'Escape', shiftKey: true })).toBe(false);
  // The same Escape has also dismissed the dialog, so there is no choice.
  expect(await chosen).toBeUndefined();
});

test('saves under a full name and asks before it replaces a file', async () => {
  const suggested = join(maps, 'Untitled.zbm');
  const chosen = desktop.dialogs.saveFile(window, { title: 'Save Zembrick map', filter, suggested });
  const page = await dialog();
  const name = page.getByRole('textbox');
  expect(await name.inputValue()).toBe('Untitled.zbm');
  // Typing replaces the name but keeps the extension, so a user needn't write ".zbm" again.
  await page.keyboard.type('Castle');
  expect(await name.inputValue()).toBe('Castle.zbm');
  await name.fill('Harbou');
  // Enter only accepts the word of an input method.
  await composeWord(page, 'r');
  await page.keyboard.press('Enter');
  // "Harbour" is completed to "Harbour.zbm" before the chooser looks for an existing file, so the
  // question names the full file.
  await clickDialogButton(page, 'Save');
  await page.getByText('“Harbour.zbm” exists already.').waitFor();
  // A double click on Save would land its second click on Replace. If that counted, the file would
  // be replaced unasked and `chosen` would be "Harbour.zbm".
  await clickAgain(page, 'Replace');
  await clickDialogButton(page, 'old');
  // Going to another folder withdraws the question, and the button reads Save again.
  await page.getByRole('button', { name: 'Save', exact: true }).waitFor();
  await clickDialogButton(page, 'Up');
  await name.fill('Harbour two');
  await clickDialogButton(page, 'Save');
  expect(await chosen).toBe(join(maps, 'Harbour two.zbm'));
});

test('chooses a folder, also a new one inside, and nothing when dismissed', async () => {
  const chosen = desktop.dialogs.openFolder(window, { title: 'Choose addon parent folder' });
  const page = await dialog();
  // The name of a new folder must be a single path segment. This one would lead out of the current
  // folder, so it is refused, and the disk is checked as well as the message.
  await page.getByRole('textbox').fill('../outside');
  await clickDialogButton(page, 'New folder');
  await page.getByText("can't be the name of a folder").waitFor();
  expect(existsSync(join(maps, '../outside'))).toBe(false);
  await page.getByRole('textbox').fill('mine');
  await clickDialogButton(page, 'New folder');
  // A new folder is entered at once, so the button that follows chooses it and not its parent.
  await expect.poll(() => page.locator('.path').textContent()).toBe(join(maps, 'mine'));
  await clickDialogButton(page, 'Choose this folder');
  expect(await chosen).toBe(join(maps, 'mine'));

  const installed = desktop.dialogs.openFolder(window, { title: 'Choose addon parent folder', start: maps });
  await clickDialogButton(await dialog(), 'Choose this folder');
  expect(await installed).toBe(maps);

  const suggested = join(packages, 'house.zbm');
  // With a full path as the suggestion, the dialog starts in that file's folder and offers only
  // its name.
  const packaged = desktop.dialogs.saveFile(window, { title: 'Save Zembrick map', filter, suggested });
  await clickDialogButton(await dialog(), 'Save');
  expect(await packaged).toBe(suggested);

  const dismissed = desktop.dialogs.openFolder(window, { title: 'Choose addon parent folder' });
  const last = await dialog();
  // The dialog still starts in `mine`. Neither the choice made from a given `start` nor the file
  // saved in the `resources` folder has changed that.
  await expect.poll(() => last.locator('.path').textContent()).toBe(join(maps, 'mine'));
  await last.close();
  expect(await dismissed).toBeUndefined();
});

test('fits into a window that is smaller than a dialog', async () => {
  // The browser's protocol finds a window by its target, which the general `DesktopWindow` type
  // doesn't offer.
  const { targetId } = window as BrowserWindow;
  const session = await browser.newBrowserCDPSession();
  const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId });
  const small = { left: 100, top: 100, width: 680, height: 380 };
  await session.send('Browser.setWindowBounds', { windowId, bounds: small });
  const chosen = desktop.dialogs.openFile(window, { title: 'Open Zembrick map', filter });
  const page = await dialog();
  // The dialog takes the exact place and size of the small window instead of reaching beyond it.
  await expect
    .poll(() => page.evaluate('[screenX, screenY, outerWidth, outerHeight]'))
    .toEqual([100, 100, 680, 380]);
  await clickDialogButton(page, 'Cancel');
  expect(await chosen).toBeUndefined();
  // The window is shared, so the next test needs its former size back.
  await session.send('Browser.setWindowBounds', { windowId, bounds });
});

test.runIf(process.platform === 'linux')('using the window behind a dialog raises the dialog', async () => {
  const title = 'Choose addon parent folder';
  const chosen = desktop.dialogs.openFolder(window, { title });
  const page = await dialog();
  // Asks the window system, since a page can't tell which window of the desktop has the focus.
  // `xdotool` works with X11, hence the restriction to Linux.
  const focused = () =>
    spawnSync('xdotool', ['getwindowfocus', 'getwindowname'], { encoding: 'utf8' }).stdout.trim();
  await window.focus();
  // The window must really be in front of the dialog first. Otherwise the dialog could have kept
  // the focus all along and the click would prove nothing.
  await expect.poll(focused).toBe(appearance.title);
  const owner = browser
    .contexts()
    .flatMap((context) => context.pages())
    .find((other) => other.url().startsWith('http'));
  // If no owner page were found, there would be no click, and the check that follows would fail.
  await owner?.mouse.click(5, 5);
  await expect.poll(focused).toBe(title);
  await page.close();
  expect(await chosen).toBeUndefined();
});
