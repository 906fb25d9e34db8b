import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';

let game: Game;

beforeAll(async () => {
  // So low that the panels are scaled down.
  game = await openGame({ size: [800, 360] });
  await game.evaluate(({ player, services: { equipment, gear }, spawn }) => {
    for (const id of ['duffel', 'rifle', 'redDot']) equipment.give(player, id, { reserve: 0 });
    gear.attach(player, 'primary1', 'extendedMag');
    equipment.carry(player, 'ammo9', 7);
    const body = spawn(player.pos.x + 1, player.pos.z);
    body.name = '<b>Baker';
    for (const id of ['daypack', 'rocket']) equipment.give(body, id);
    body.damage(1000);
  });
  await game.play();
  await game.step(0.5);
});

const find = (selector: string) => game.page.locator(`#inventory ${selector}`);
const tile = (name: string) => find(`.inv-tile[title*="${name}"]`).first();
const placeOf = (id: string) =>
  game.evaluate(({ player: { inv } }, id) => {
    const item = inv.all().find((it) => it.id === id);
    const entry = inv.slots.backpack?.grids?.[0]?.items.find((it) => it.item === item);
    return entry ? [entry.x, entry.y, entry.rot] : item && inv.locate(item)?.type;
  }, id);

/** Leaves the button down. `at` is in fractions of the target. */
async function drag(source: Locator, target: Locator, at = { x: 0.5, y: 0.5 }): Promise<void> {
  await source.hover();
  await game.page.mouse.down();
  const { x, y, width, height } = (await target.boundingBox())!;
  await game.page.mouse.move(x + at.x * width, y + at.y * height, { steps: 2 });
}

test('searching a body opens the screen, and an item lands under the pointer, but inside the grid', async () => {
  await game.hold('KeyF');
  await expect.poll(() => find('.inv-searched h3').textContent()).toContain('<b>Baker');
  expect(await game.evaluate(({ world, input }) => [world.state, input.ui])).toEqual(['play', true]);
  const duffel = find('[data-container="duffel"] .inv-grid');
  expect((await duffel.boundingBox())?.width).toBeLessThan(8 * 28);
  await drag(tile('Rocket'), duffel, { x: 7.5 / 8, y: 9.5 / 10 });
  await game.page.mouse.up();
  await expect.poll(() => placeOf('rocket')).toEqual([5, 9, 0]);
  await drag(tile('Rocket'), duffel, { x: 6.5 / 8, y: 5.5 / 10 });
  await game.page.keyboard.press('KeyR');
  await game.page.mouse.up();
  await expect.poll(() => placeOf('rocket')).toEqual([6, 5, 1]);
  expect(await seriousViolations(game.page, '#inventory')).toEqual([]);
});

test('items go into sockets, onto the ground and back', async () => {
  await find('[data-action="back"]').click();
  await drag(tile('Red dot'), find('[data-weapon="primary1"] .inv-socket').filter({ hasText: 'Optic' }));
  await game.page.mouse.up();
  await expect.poll(() => placeOf('redDot')).toBe('insert');
  await find('.inv-socket[title*="Red dot"]').click({ button: 'right' });
  await expect.poll(() => placeOf('redDot')).not.toBe('insert');
  await drag(tile('Red dot'), tile('Rifle'));
  await game.page.mouse.up();
  await expect.poll(() => placeOf('redDot')).toBe('insert');
  expect(await tile('Rifle').textContent()).toContain('30/45');

  await drag(tile('Rocket'), find('h1'));
  await game.page.mouse.up();
  expect(await placeOf('rocket')).toEqual([6, 5, 1]);
  await drag(tile('Rocket'), find('[data-action="drop"]'));
  await game.page.mouse.up();
  await expect.poll(() => placeOf('rocket')).toBeUndefined();
  await find('#inventoryNearby .inv-tile').click({ button: 'right' });
  await expect.poll(() => placeOf('rocket')).toBeDefined();
});

test('a hit tints the open inventory', async () => {
  await game.evaluate(({ player }) => player.damage(1));
  await game.step();
  expect(await game.page.locator('#hurt').isVisible()).toBe(true);
  const layerOf = (selector: string) =>
    game.page.locator(selector).evaluate((element) => Number(getComputedStyle(element).zIndex));
  expect(await layerOf('#hurt')).toBeGreaterThan(await layerOf('#inventory'));
});

test('a stack is split by keyboard, and Escape closes one thing at a time', async () => {
  const { keyboard } = game.page;
  await tile('9').focus();
  await keyboard.press('Enter');
  const focusedAction = () => game.page.evaluate(() => document.activeElement?.getAttribute('data-action'));
  await find('[data-action="equip"]').focus();
  await keyboard.press('ArrowRight');
  expect(await focusedAction()).toBe('split');
  await keyboard.press('Enter');
  expect(await game.page.getByLabel('How many items? (half shown)').inputValue()).toBe('3');
  await keyboard.press('Escape');
  expect([await find('dialog').count(), await focusedAction()]).toEqual([0, 'split']);
  await keyboard.press('Space');
  await keyboard.type('2\n');
  const stacks = () =>
    game.evaluate(({ player }) =>
      player.inv
        .all()
        .flatMap((it) => (it.id === 'ammo9' ? it.count : []))
        .sort(),
    );
  await expect.poll(stacks).toEqual([2, 5]);

  const state = () => game.evaluate(({ world, game }) => [world.state, game.inventory.open]);
  await keyboard.press('Escape');
  expect(await state()).toEqual(['play', false]);
  await keyboard.press('Tab');
  expect(await state()).toEqual(['play', true]);
  await game.page.evaluate(() => __qv.backToMenu());
  expect(await state()).toEqual(['menu', false]);
});

test('a player with full pockets is told why nothing is picked up', async () => {
  await game.play();
  await game.evaluate(({ player, world: { pickups } }) => {
    while (player.inv.canAdd('rpg')) player.inv.addNew('rpg');
    pickups.spawnItems(pickups.bundle('rpg').slice(0, 1), player.pos);
  });
  await game.step();
  await game.hold('KeyF');
  expect(await game.page.textContent('#banner')).toBe('No room in your pockets');
});

test('without a second rendering context the screen works, without pictures', async () => {
  expectPageErrors(/Error creating WebGL context/);
  const { evaluate, page, play } = await openGame({
    beforeLoad: () => {
      const { getContext } = HTMLCanvasElement.prototype;
      let stage: HTMLCanvasElement | undefined;
      HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, ...args: unknown[]) {
        if (String(args[0]).startsWith('webgl')) stage ??= this;
        return String(args[0]).startsWith('webgl') && stage !== this
          ? null
          : Reflect.apply(getContext, this, args);
      } as typeof getContext;
    },
  });
  await play();
  await evaluate(({ player, services: { equipment } }) => void equipment.give(player, 'rifle'));
  await page.keyboard.press('KeyG');
  await page.locator('.inv-tile[title*="Rifle"]').waitFor();
});
