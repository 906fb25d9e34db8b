import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { BUILT_APPLICATION } from '#client/models/characters/testing/stockCharacters.ts';
import { STOCK_CHARACTERS } from '#content/characters/characterModels.ts';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { addonPackage } from '#testing/testContent.ts';

const ODD_CONTENT = `export default {
  id: 'odd', version: '1.0.0', provides: { props: ['oddKeg'] },
  install(api) {
    const preview = 'data:image/png,broken';
    api.content.props.add('oddKeg', { name: '<b>Odd keg', radius: 1, mass: 1, color: 0, spawnMenu: { preview } });
  },
};`;

let game: Game;

beforeAll(async () => {
  game = await openGame({ mode: 'sandbox', size: [900, 600], files: addonPackage('odd', ODD_CONTENT) });
  await game.play();
  await game.step(0.2);
});

const find = (selector: string) => game.page.locator(`#spawn-menu ${selector}`);
const button = (name: string | RegExp) => game.page.getByRole('button', { name, exact: true });
const picture = (id: string) => find(`[data-entry="${id}"] img`).getAttribute('src');
const screens = () =>
  game.evaluate(({ game, input }) => ({
    menu: document.querySelector('#spawn-menu:not([hidden])') !== null,
    inventory: game.inventory.open,
    ui: input.ui,
  }));
const OPEN = { menu: true, inventory: false, ui: true };
const CLOSED = { menu: false, inventory: false, ui: false };

test('Tab opens the menu, whose tiles get their pictures as they scroll into view', async () => {
  await game.hold('Tab');
  expect(await screens()).toEqual(OPEN);
  await expect.poll(() => picture('object:engine.lamp')).toMatch(/^data:image\/png/);
  expect(await find('[data-entry]').count()).toBeLessThanOrEqual(20);
  // Rendered below the viewport, but not seen yet.
  expect(await find('[data-entry] img').last().getAttribute('src')).toMatch(/^data:image\/svg/);
  expect(await seriousViolations(game.page, '#spawn-menu')).toEqual([]);

  await find('.content-grid').evaluate((grid) => grid.scrollTo(0, grid.scrollHeight));
  await expect.poll(() => find('[data-entry] img').last().getAttribute('src')).toMatch(/^data:image\/png/);
  await game.page.keyboard.type('odd k');
  expect(await find('[data-entry]').allInnerTexts()).toEqual(['<b>Odd keg\nProps']);
  await expect.poll(() => picture('prop:oddKeg')).toMatch(/^data:image\/svg.*bOdd%20keg/);
});

test('the next search replaces the last one, and Enter chooses what it finds first', async () => {
  await game.hold('Tab');
  await game.hold('Tab');
  await game.page.keyboard.type('wall');
  expect(await find('[name="search"]').inputValue()).toBe('wall');
  await game.hold('Enter');
  expect(await screens()).toEqual(CLOSED);
  expect(await game.evaluate(({ world }) => world.status().selected)).toBe('object:fixtures.wall');
  await game.hold('Tab');
});

test('Tab, Escape, the inventory and the mode open and close it', async () => {
  await game.hold('Shift+Tab');
  expect(await screens()).toEqual(OPEN);
  await game.hold('KeyG');
  expect(await screens()).toEqual({ ...OPEN, menu: false, inventory: true });
  await game.hold('Tab');
  expect(await screens()).toEqual(OPEN);
  await game.hold('Tab');
  expect(await screens()).toEqual(CLOSED);
  await game.evaluate(({ services, world }) =>
    services.screens.open(world.viewer!, 'spawnMenu', { category: 'Vehicles' }),
  );
  expect(await find('[name="search"]').inputValue()).toBe('');
  expect(await find('[data-category][aria-pressed="true"]').allInnerTexts()).toEqual(['Vehicles']);
  await game.hold('Escape');
  expect(await screens()).toEqual(CLOSED);
});

test('a letter that is bound to the menu can be typed into its search, and closes it elsewhere', async () => {
  const bind = (keys: string[]) =>
    game.evaluate(({ world }, keys) => {
      const profiles = { interface: { bindings: { menu: { keys } }, touch: {} } };
      Object.assign(world, { preferences: { ...Reflect.get(world, 'preferences'), controls: { profiles } } });
    }, keys);
  await bind(['KeyO']);
  await game.hold('KeyO');
  await game.page.keyboard.type('rope');
  expect(await screens()).toEqual(OPEN);
  expect(await find('[name="search"]').inputValue()).toBe('rope');
  await find('[name="search"]').fill('');
  await find('[name="faction"]').focus();
  await game.hold('KeyO');
  expect(await screens()).toEqual(CLOSED);
  await bind(['Tab']);
});

test('an imported character is chosen, placed and undone; a bad file says why', async () => {
  await game.evaluate(({ player }) => Object.assign(player, { pitch: -0.4 }));
  await game.hold('Tab');
  const chooser = find('[type="file"]');
  await chooser.setInputFiles({ name: 'notes.glb', mimeType: 'text/plain', buffer: Buffer.from('notes') });
  await expect.poll(() => find('[role="status"]').innerText()).toBe('Choose a valid glTF 2 GLB');
  await chooser.setInputFiles(join(BUILT_APPLICATION, STOCK_CHARACTERS.suit.url));
  await expect.poll(() => find('[role="status"]').innerText()).toMatch(/^Imported for this session/);
  await find('[name="pack"]').selectOption('Local imports');
  await find('[name="faction"]').selectOption('Neutral');
  await find('[data-entry="addon:imported-1"]').click();
  await game.step();
  expect(await screens()).toEqual(CLOSED);

  await game.hold('Tab');
  expect(await find('[data-entry]').getAttribute('aria-pressed')).toBe('true');
  const npcs = () =>
    game.evaluate(({ world }) =>
      world.characters.filter(({ isPlayer }) => !isPlayer).map(({ team, modelId }) => [team, modelId]),
    );
  await button('Place selected at crosshair').click();
  expect(await npcs()).toEqual([['neutral', 'imported-1']]);
  await button('Undo · Z').press('Enter');
  expect(await npcs()).toEqual([]);
  await button('Close · Tab').click();
});

test('with the gravity tool, it sets the construction action', async () => {
  await game.evaluate(({ world }) => world.command('free.mode', 'manipulate'));
  await game.hold('Tab');
  // Nothing is under the crosshair.
  expect(await find('option[value="hinge"]:disabled').textContent()).toMatch(/^Hinge — Aim at/);
  expect(await find('.spawn-unavailable').innerText()).toBe('Aim at your spawned object within 25 meters');
  await game.hold('Tab');
  await game.evaluate(({ world }) => {
    world.command('free.mode', 'spawn');
    world.command('free.select', 'prop:crate', {});
    world.command('free.place');
    world.command('free.mode', 'manipulate');
  });
  await game.step(0.2);
  await game.hold('Tab');
  expect(await find('h1').textContent()).toBe('Gravity tool');
  expect(await find(':is(.content-grid, [name="search"], [name="axis"]):visible').count()).toBe(0);
  await find('[name="action"]:focus').selectOption('hinge');
  await find('[name="axis"]').selectOption('Z · blue');
  expect(await seriousViolations(game.page, '#spawn-menu')).toEqual([]);
  await button('Use selected action').click();
  const construction = () => game.evaluate(({ world }) => world.status().construction);
  expect(await construction()).toMatchObject({ action: 'hinge', axis: 'z' });
  for (const [action, close] of [
    ['weld', 'Tab'],
    ['freeze', 'Escape'],
  ] as const) {
    await game.hold('Tab');
    await find('[name="action"]').selectOption(action);
    await game.hold(close);
    expect([await screens(), (await construction())?.action]).toEqual([CLOSED, action]);
  }

  await game.evaluate(({ world }) => world.reset({ mode: 'empty' }));
  expect(await game.page.locator('#spawn-menu').count()).toBe(0);
});
