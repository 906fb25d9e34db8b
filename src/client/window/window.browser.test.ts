/*
 * Drives the served program in a real browser and checks what its window tells the player about
 * broken content, settings, storage that refuses, and 3D graphics that are absent or lost. The
 * tests share one server and one temporary folder of packages, and each starts with a fresh
 * context whose page already shows the alert. The first three work on that page; the others open a
 * game of their own. A manifest that the first test rewrites stays rewritten for those after it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { type ServedPages, servePages } from '#testing/browser/servedPages.ts';

/**
 * Must equal the key under which the page keeps its settings, because the tests read and write the
 * storage directly.
 */
const preferencesKey = 'zembrick.preferences.v1';
let folder: string;
let pages: ServedPages;
let context: BrowserContext;
let page: Page;

/**
 * Manifests by folder. A string is written as it stands, which is how addons/torn gets JSON that
 * breaks off; an object is serialised first.
 */
const packages = {
  'maps/blank': { id: 'blank', version: '1.0.0', entry: 'index.js', label: 'Blank' },
  'assetpacks/harbour': { id: 'harbour', version: '2.0.1', entry: 'index.js', label: 'Old <b>harbour</b>' },
  'addons/torn': '{"id":',
  'addons/lonely': { id: 'lonely', version: '1.0.0', entry: 'index.js', requires: ['addon:nobody'] },
};

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-window-'));
  for (const [path, manifest] of Object.entries(packages)) {
    const file = join(folder, path, 'manifest.json');
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, typeof manifest === 'string' ? manifest : JSON.stringify(manifest));
    // This module exports no id, which is the reason the first test expects for the refusal of
    // map:blank.
    writeFileSync(join(folder, path, 'index.js'), 'export default { assets: {} };\n');
  }
  // No package is written under gamemodes, so there is no game to start and the window shows its
  // alert instead.
  const roots = Object.fromEntries(
    ['gamemodes', 'maps', 'addons', 'assetpacks'].map((root) => [root, join(folder, root)]),
  );
  pages = await servePages(roots);
});
afterAll(async () => {
  // If the setup failed before the server was up, pages is still undefined, and the folder must be
  // removed all the same.
  await pages?.close();
  rmSync(folder, { recursive: true, force: true });
});

beforeEach(async () => {
  // Fixes the preferred colour scheme, so that the starting theme doesn't depend on the machine;
  // the test of the refusing storage expects dark.
  context = await pages.browser.newContext({ colorScheme: 'dark' });
  page = await context.newPage();
  await page.goto(pages.address);
  await page.getByRole('alert').waitFor();
});
// Local storage belongs to the context, so closing it keeps one test's settings out of the next.
afterEach(() => context.close());

/**
 * The callback runs in the page and can't see this module's variables, so the key is passed as an
 * argument. Null means that nothing is saved.
 */
const saved = () => page.evaluate((key) => JSON.parse(localStorage.getItem(key) ?? 'null'), preferencesKey);
const theme = () => page.evaluate(() => document.documentElement.dataset.theme);

test('without a game the window shows what is installed and what is wrong, as text', async () => {
  const panel = page.getByRole('alert');
  expect(await panel.getByRole('heading').allTextContents()).toEqual(['Content needs attention']);
  const issues = await panel.getByRole('listitem').allTextContents();
  // The whole list is compared, so an extra issue or another order fails too. Only the start of
  // the first is fixed, as the rest is the error's own wording.
  expect(issues).toEqual([
    expect.stringMatching(/^addons\/torn: /),
    'addon:lonely unavailable: requires addon:nobody',
    'map:blank (maps/blank) unavailable: Invalid map package: blank (it exports no "id")',
  ]);
  // Had the label been parsed as HTML, the cell's text would be "Old harbour", without the tags.
  expect(await panel.getByRole('cell').allTextContents()).toContain('Old <b>harbour</b>');
  expect(await page.getByText('Building the world...').count()).toBe(0);
  expect(await seriousViolations(page)).toEqual([]);
  // The typeface comes with the program.
  await page.evaluate(() => document.fonts.ready);
  expect(await page.evaluate(() => document.fonts.check('600 20px "Barlow Condensed"'))).toBe(true);

  // The manifest is now valid JSON that turns the addon off, so Retry must read the folder again
  // and drop that issue: three items become two.
  writeFileSync(join(folder, 'addons/torn/manifest.json'), '{"enabled":false}');
  await panel.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => page.getByRole('listitem').count()).toBe(2);
});

test('basic settings are saved beside everything that was saved before', async () => {
  await page.evaluate((key) => {
    // The test never touches graphicsPreset and voice in the dialog, so they survive only if
    // saving merges into the stored object instead of replacing it.
    localStorage.setItem(key, '{"graphicsPreset":"high","voice":{"muted":true},"fov":80}');
  }, preferencesKey);
  await page.getByRole('button', { name: 'Settings' }).click();
  const dialog = page.getByRole('dialog');
  expect(await dialog.getByLabel('Field of view').inputValue()).toBe('80');
  expect(await seriousViolations(page)).toEqual([]);
  await dialog.getByLabel('Master volume').fill('0.35');
  await dialog.getByLabel('Theme').selectOption('light');
  // The stored volume is the floating-point neighbour of 0.35 that 7 * 0.05 gives, and it is
  // compared exactly. The field still shows 0.35 when the dialog is opened again.
  expect(await saved()).toMatchObject({
    volume: 0.35000000000000003,
    theme: 'light',
    fov: 80,
    graphicsPreset: 'high',
    voice: { muted: true },
  });
  expect(await theme()).toBe('light');
  await expect.poll(() => dialog.getByRole('status').textContent()).toMatch(/^Saved\./);

  await dialog.getByRole('button', { name: 'Close' }).click();
  // Closing must remove the element, not just hide it. The locator is resolved anew at each use,
  // so the last check reads the newly opened dialog.
  await expect.poll(() => page.locator('dialog').count()).toBe(0);
  await page.getByRole('button', { name: 'Settings' }).click();
  expect(await dialog.getByLabel('Master volume').inputValue()).toBe('0.35');
});

test('a storage that refuses is said, and changes nothing on the page', async () => {
  await page.evaluate(() => {
    // Replaced on the prototype, so that the page's own localStorage throws from here on.
    Storage.prototype.setItem = () => {
      throw new Error('full');
    };
  });
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByLabel('Theme').selectOption('light');
  expect(await page.getByRole('dialog').getByRole('status').textContent()).toBe(
    'Settings could not be saved on this device.',
  );
  // The choice of light must not reach the page when it could not be saved.
  expect(await theme()).toBe('dark');
});

test('without WebGL the game says what to do, and blames no content', async () => {
  expectPageErrors(/WebGL/);
  const beforeLoad = () => {
    // Null is how getContext reports that it can't provide a context.
    HTMLCanvasElement.prototype.getContext = () => null;
  };
  // Only white space may stand between the line of advice and the closing Retry, so a list of
  // blamed packages on lines below it would fail the match.
  await expect(openGame({ beforeLoad })).rejects.toThrow(
    /: The game could not start\s+3D graphics \(WebGL\) aren't available\..*\s+Retry$/,
  );
});

test('the window says that the 3D graphics have failed, until the browser restores them', async () => {
  const game = await openGame();
  await game.play();
  const reflections = () => game.evaluate(({ stage }) => stage.scene.environment?.uuid);
  const lost = await reflections();
  const notice = game.page.getByText(/^The 3D graphics have failed\..* F5 /);
  await game.page.evaluate(() => __qv.stage.renderer.forceContextLoss());
  await notice.waitFor();
  await game.page.evaluate(() => __qv.stage.renderer.forceContextRestore());
  await notice.waitFor({ state: 'hidden' });
  await game.step();
  // The environment must have been made anew: the old uuid would mean that the lost one is still
  // in use, undefined that there is none.
  expect([lost, undefined]).not.toContain(await reflections());
});

test('the game is drawn as sharply as the screen allows, also once the window moves to another', async () => {
  const game = await openGame({ preferences: { resolution: 1.5 } });
  await game.play();
  // Changes the pixel density under the running page without reloading it, as a move to another
  // screen does.
  const devtools = await game.page.context().newCDPSession(game.page);
  const widths: number[] = [];
  for (const deviceScaleFactor of [1, 1.25, 2, 1]) {
    const metrics = { width: 480, height: 270, deviceScaleFactor, mobile: false };
    await devtools.send('Emulation.setDeviceMetricsOverride', metrics);
    await game.step();
    widths.push(await game.evaluate(({ stage }) => stage.renderer.domElement.width));
  }
  // Each width is 480 times the density, capped by the preferred 1.5: 1.25 gives 600, 2 gives 720
  // rather than 960, and the last 1 shows that the canvas shrinks again.
  expect(widths).toEqual([480, 600, 720, 480]);
});

test("the main menu's island shows again once the browser has restored the 3D graphics", async () => {
  const { page } = await openGame();
  const island = page.locator('.launcher-backdrop canvas');
  await island.waitFor();
  const draws = await island.evaluate(async (canvas: HTMLCanvasElement) => {
    // Asking a canvas again for the same kind of context returns the existing one, so this is the
    // object that the page draws with.
    const gl = canvas.getContext('webgl2');
    const loss = gl?.getExtension('WEBGL_lose_context');
    if (!gl || !loss) throw new Error('The browser cannot lose its graphics');
    // The browser restores nothing before the event has been handled.
    const next = (event: string) =>
      new Promise((done) => canvas.addEventListener(event, () => setTimeout(done), { once: true }));
    // Listens before the loss is triggered, so that the event can't be missed.
    const lost = next('webglcontextlost');
    loss.loseContext();
    await lost;
    let count = 0;
    // Replaced while the context is lost, so the count holds only later draws. The timeout in next
    // lets the page's own handlers for the event finish before the count is returned.
    gl.drawElements = gl.drawArrays = () => {
      count++;
    };
    const restored = next('webglcontextrestored');
    loss.restoreContext();
    await restored;
    return count;
  });
  expect(draws).toBeGreaterThan(0);
});
