// The main menu in the built page, with real pointer, key and touch events.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { addonPackage, modePackage } from '#testing/testContent.ts';

const size = [900, 600] as const;
const mode = (id: string, statics: string, manifest?: object) =>
  modePackage(
    id,
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      ${statics}
      join(participant) { this.spawnParticipant(participant, this.game.map.start()); }
    }`,
    manifest,
  );
const addon = (id: string, members: string) =>
  addonPackage(id, `export default { id: '${id}', version: '1.0.0', ${members} };`);

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const select = (page: Page, name: string) => page.getByRole('combobox', { name, exact: true });
const saved = (page: Page, key: string) =>
  page.evaluate((key) => JSON.parse(localStorage.getItem(`zembrick.${key}.v1`) ?? '{}'), key);

test('a session is set up by touch and keys, starts as chosen, and is remembered', async () => {
  const files = {
    ...mode(
      'race',
      `static label = '<b>Race</b>';
      static sessionFields = [
        { id: 'laps', label: 'Laps', type: 'number', path: 'laps', min: 1, max: 10, step: 2, default: 3 },
        { id: 'cars', label: 'Cars', type: 'select', path: 'cars', default: 2, options: [2, 4].map((value) => ({ value, label: value + ' cars' })) },
      ];
      static playerFields = [{ id: 'tag', type: 'id' }, { id: 'secret', type: 'boolean', default: true, launcher: false }];`,
    ),
    ...mode('moon', "static label = 'Moon'; static needs = ['crater']; static playerFields = 'many';"),
    ...addon(
      'weather',
      "provides: { systems: ['rain'] }, install(api) { api.systems.define('rain', { System: class {} }); }",
    ),
  };
  const { page } = await openGame({ size, files, touch: true });
  await button(page, 'Play').tap();
  await button(page, /^Moon/).tap();
  await page.getByText('Select another map: missing crater.').waitFor();
  await page.getByText('A mode may declare up to 32 player fields').waitFor();
  expect(await button(page, 'Start Game').isDisabled()).toBe(true);

  await button(page, /^<b>Race<\/b>/).tap();
  const laps = page.getByLabel('Laps');
  const typeLaps = async (text: string) => {
    await laps.fill(text);
    await laps.press('Enter');
  };
  await typeLaps('9');
  await typeLaps('');
  await expect.poll(() => laps.inputValue()).toBe('3');
  await typeLaps('7.3');
  await expect.poll(() => laps.inputValue()).toBe('7');
  await select(page, 'Cars').selectOption('4');
  await page.getByRole('textbox', { name: 'tag' }).fill('ace');
  await select(page, 'Your player model').selectOption('suit');
  await page.getByLabel('Enable rain gameplay system').tap();
  expect(await page.getByLabel('secret').count()).toBe(0);
  await button(page, 'Start Game').tap();
  await page.waitForFunction(() => __qv.world.state === 'play');
  const started = await page.evaluate(() => {
    const { mode, packages, player } = __qv.world;
    return { ...mode?.options, rain: packages.has('rain'), model: player?.modelId };
  });
  expect(started).toMatchObject({
    mode: 'race',
    rain: true,
    model: 'suit',
    settings: { laps: 7, cars: 4 },
    playerPreferences: { tag: 'ace', secret: true },
  });
  // Without the defaults, which the mode's next version may change.
  expect((await saved(page, 'session')).settings.race).toEqual({ laps: 7, cars: 4 });

  await page.goto(new URL('?map=flat', page.url()).href);
  await button(page, 'Play').tap();
  expect([await laps.inputValue(), await page.getByLabel('Enable rain').isChecked()]).toEqual(['7', true]);
});

test("a server's banner is shown, but not one that the game would take long to decode", async () => {
  const { page } = await openGame({
    size,
    beforeLoad: () => {
      const listing = { mode: 'war', map: 'city', players: 1, maxPlayers: 2, ping: 1 };
      const servers = [400, 9000].map((width) => ({
        ...listing,
        name: `${width} pixels`,
        address: `192.168.1.20:${width}`,
        banner: `https://play.example/${width}`,
      }));
      const serverBanner = async (banner: string) =>
        `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${banner.slice(21)}" height="4000"/>`;
      const discoverServers = async () => ({ servers, warnings: [] });
      const getInfo = () => new Promise(() => {});
      const onUpdate = () => () => {};
      Object.assign(globalThis, {
        zembrickDesktop: { discoverServers, serverBanner, getInfo, onUpdate },
      });
    },
  });
  await button(page, 'Find Servers').click();
  await page.locator('[data-mode="war"]').click();
  const image = page.locator('.server-banner img');
  await page.getByText('400 pixels').click();
  await image.waitFor();
  await page.getByText('9000 pixels').click();
  await page.waitForTimeout(500);
  expect(await image.count()).toBe(0);
});

test('a rebound key works after a restart; the presets follow single settings', async () => {
  const { page } = await openGame({ size, realTime: true });
  await button(page, 'Settings').click();
  const preset = select(page, 'Graphics preset');
  await select(page, 'Bloom').selectOption('On');
  expect([await preset.inputValue(), (await saved(page, 'preferences')).bloom]).toEqual(['custom', true]);
  await preset.selectOption('low');
  expect([await select(page, 'Bloom').inputValue(), await preset.getByText('Custom').count()]).toEqual([
    'false',
    0,
  ]);
  // If it moved when pressed, the released button would choose an entry.
  await preset.evaluate((list) => {
    const area = list.closest('.launcher-page')!;
    area.scrollTop += list.getBoundingClientRect().bottom - area.getBoundingClientRect().bottom;
  });
  const place = (await preset.boundingBox())!;
  await page.mouse.click(place.x + 9, place.y + 9);
  expect(await preset.boundingBox()).toEqual(place);
  await page.keyboard.press('Escape');

  await page.getByText('Keyboard and touch customization').click();
  await select(page, 'Input profile').selectOption('shooter');
  await page.locator('summary', { hasText: 'Jump' }).click();
  const conflicts = page.locator('.control-conflicts');
  await select(page, 'Binding').selectOption('KeyG');
  await expect.poll(() => conflicts.textContent()).toBe('G: Inventory / Jump');
  await button(page, 'Reset this profile').click();
  expect([await select(page, 'Binding').inputValue(), await conflicts.isVisible()]).toEqual(['Space', false]);
  await select(page, 'Binding').selectOption('KeyJ');
  await page.getByRole('spinbutton', { name: 'Size' }).fill('200');
  await page.keyboard.press('Enter');
  expect((await saved(page, 'preferences')).controls.profiles).toEqual({
    shooter: { bindings: { jump: { keys: ['KeyJ'] } }, touch: { jump: { size: 160 } } },
  });
  expect(await seriousViolations(page)).toEqual([]);

  await page.reload();
  await button(page, 'Play').click();
  await button(page, 'Start Game').click();
  await page.waitForFunction(() => __qv.input.locked && __qv.world.player?.state === 'ground');
  await page.keyboard.down('KeyJ');
  await page.waitForFunction(() => __qv.world.player?.state === 'air');
});

test('every page is reached by keyboard and is accessible; broken packages are named', async () => {
  const files = {
    'addons/torn/manifest.json': '{"id":',
    ...addon('faulty', "install() { throw new Error('<i>Out of bricks</i>'); }"),
    ...mode('keyless', "static controls = { ui: 'no-keys' };"),
    ...addon('hasty', 'instal() {}'),
  };
  const { page } = await openGame({ size, files, preferences: { theme: 'dark' } });
  const notice = await page.locator('.launcher-warning').innerText();
  expect(notice).toContain('addons/torn');
  expect(notice).not.toContain('addons/hasty');
  for (const reason of ['<i>Out of bricks</i>', 'Unknown inputs controller: no-keys']) {
    expect(notice.split(reason)).toHaveLength(2);
  }
  expect(await button(page, 'Quit').isDisabled()).toBe(true);
  const typeSize = (name: string) =>
    button(page, name).evaluate((element) => Number.parseFloat(getComputedStyle(element).fontSize));
  expect(await typeSize('Settings')).toBeGreaterThan(await typeSize('Addons'));
  const navigation = await page.getByRole('navigation', { name: 'Main menu' }).boundingBox();
  const island = await page.locator('.launcher-backdrop').boundingBox();
  expect(island!.x).toBeGreaterThan(navigation!.x + navigation!.width);

  async function activate(name: string): Promise<void> {
    const hasFocus = () => button(page, name).evaluate((element) => element === document.activeElement);
    await button(page, 'Zembrick home').focus();
    for (let tabs = 0; tabs < 12 && !(await hasFocus()); tabs++) await page.keyboard.press('Tab');
    expect(await hasFocus()).toBe(true);
    await page.keyboard.press('Enter');
  }
  await page.locator('.devlog h3').waitFor();
  await activate('Read blog');
  await page
    .getByRole('navigation', { name: 'Blog posts' })
    .getByRole('button', { name: /If it has a seat/ })
    .click();
  const summary = page.getByRole('article').getByText('If it has a seat, you can take it');
  await summary.hover();
  // Selecting text beyond the dialog's edge doesn't close it.
  await page.mouse.down();
  await page.mouse.move(2, 2);
  await page.mouse.up();
  expect(await summary.isVisible()).toBe(true);
  expect(await seriousViolations(page)).toEqual([]);
  await page.keyboard.press('Escape');
  await page.locator('dialog').waitFor({ state: 'detached' });

  for (const name of ['Play', 'Settings', 'Character Workshop', 'Addons', 'Home']) {
    await activate(name);
    expect(await button(page, name).getAttribute('aria-current')).toBe('page');
    expect(await seriousViolations(page)).toEqual([]);
  }
  await activate('Addons');
  await page.getByText('Did you mean "install"?').waitFor();
});

test('on a small screen, the Character Workshop keeps all buttons of the character in view', async () => {
  const { page } = await openGame({ size: [1366, 768] });
  await button(page, 'Character Workshop').click();
  await button(page, 'Equip Cap').click();
  await page.getByText('Cap equipped.').waitFor();
  await button(page, 'Equip Boots').evaluate((item) => item.scrollIntoView({ block: 'center' }));
  const isInView = await button(page, 'Remove all gear').evaluate((last) => {
    const { x, y, width, height } = last.getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + height - 1) === last;
  });
  expect(isInView).toBe(true);
});

test('the Character Workshop dresses, turns and animates its character, and keeps the outfit', async () => {
  const game = await openGame({ size: [1280, 800] });
  const { page } = game;
  const preview = () =>
    page.evaluate<{ time: number; turntable: { yaw: number } }>('({ ...__qv.mainMenu.workshopPreview })');
  await button(page, 'Character Workshop').click();
  const canvas = page.getByRole('img', { name: 'Character preview' });
  const { x = 0, y = 0 } = (await canvas.boundingBox()) ?? {};
  await page.mouse.move(x + 50, y + 50);
  await page.mouse.down();
  await page.mouse.move(x + 150, y + 50, { steps: 2 });
  await page.mouse.up();
  await page.mouse.move(x + 200, y + 50);
  await select(page, 'Animation').selectOption('Running');
  await game.step(0.5);
  await button(page, 'Pause animation').click();
  await game.step(0.5);
  expect(await preview()).toMatchObject({
    time: expect.closeTo(0.5),
    turntable: { yaw: expect.closeTo(1.5) },
  });

  await page.getByLabel('Search clothing').fill('tshirt');
  // The hand that clicks moves a little.
  const picture = button(page, 'Equip T-shirt').locator('img');
  await picture.hover({ position: { x: 20, y: 20 } });
  await page.mouse.down();
  await picture.hover({ position: { x: 28, y: 20 } });
  await page.mouse.up();
  await page.getByText('T-shirt equipped.').waitFor();
  await page.getByLabel('Shirt tint').fill('#ff0000');
  await page.getByLabel('Outfit name').fill('Red');
  await button(page, 'Save outfit').click();
  expect((await saved(page, 'workshop.presets')).Red.outfit).toEqual([{ id: 'tshirt', color: 0xff0000 }]);

  await button(page, 'Home').click();
  expect(await preview()).toEqual({});
  await button(page, 'Character Workshop').click();
  await page.getByText('Pocket 1 · 2 × 1 cells · empty').waitFor();
  await button(page, 'Remove all gear').click();
  await select(page, 'Saved outfits').selectOption('Red');
  await button(page, 'Load outfit').click();
  await expect.poll(() => page.getByLabel('Shirt tint').inputValue()).toBe('#ff0000');
});
