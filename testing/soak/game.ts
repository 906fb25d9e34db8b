// Random input in every screen of the game's window. After each, a player must still get to the menu and into a round.
import type { Page } from 'playwright-core';
import { openGame } from '../browser/openGame.ts';
import { pressEscape, RandomInput } from './randomInput.ts';

const SIZE = { width: 1280, height: 800 };
const TIMEOUT_MS = 120_000;

interface Situation {
  /** Leads to it from a round that was just started. Runs in the page, as `holds` does, so it has no closure. */
  readonly begin?: () => void;
  readonly holds: () => unknown;
}

const SITUATIONS: Readonly<Record<string, Situation>> = {
  'on foot': { holds: () => __qv.world.player?.alive && !__qv.world.player.inVehicle },
  'in a vehicle': {
    begin() {
      const { world } = __qv;
      const { player } = world;
      if (!player) return;
      // The sandbox begins without vehicles.
      if (world.vehicles.length === 0) world.addVehicle('tank', player.team, 0, player.pos.clone());
      world.vehicles.find(({ alive, driver }) => alive && !driver)?.enter(player);
    },
    holds: () => __qv.world.player?.inVehicle,
  },
  dead: { begin: () => void __qv.world.player?.damage(1e6), holds: () => __qv.world.player?.alive === false },
  // With Escape.
  paused: { holds: () => document.querySelector('#pause')?.checkVisibility() },
  inventory: {
    begin: () => __qv.inventory.show(),
    holds: () => document.querySelector('#inventory')?.checkVisibility(),
  },
  chat: { begin: () => __qv.chat.show(), holds: () => __qv.chat.open },
  console: {
    begin: () => __qv.developerConsole.toggle(),
    holds: () => document.querySelector('#developerConsole')?.checkVisibility(),
  },
  help: { begin: () => __qv.game.communication.show('help'), holds: () => __qv.game.communication.open },
  'round over': { begin: () => __qv.world.endMatch('draw'), holds: () => __qv.world.result },
};
const PAGES = ['home', 'start', 'join', 'addons', 'workshop', 'settings'] as const;

export async function soakGame(seed: number, events: number, mode: string, touch = false): Promise<void> {
  const game = await openGame({ map: 'city', mode, realTime: true, touch, size: [SIZE.width, SIZE.height] });
  const { page } = game;
  // Links to web sites.
  page.context().on('page', (popup) => void popup.close());
  const input = new RandomInput(page, seed, touch);
  const places = [...Object.keys(SITUATIONS), ...PAGES.map((name) => `menu: ${name}`)];
  const eventsInEach = Math.ceil(events / places.length);
  try {
    for (const place of places) {
      console.log(`  ${mode}, ${place}`);
      input.recent.length = 0;
      const [, menuPage] = place.split('menu: ');
      if (menuPage) await page.evaluate((name) => __qv.mainMenu.show(name as 'home'), menuPage);
      else {
        await startRound(page, mode);
        const { begin, holds } = SITUATIONS[place] as Situation;
        if (begin) await page.evaluate(begin);
        if (place === 'paused') await pressEscape(page);
        await page.waitForFunction(holds, undefined, { timeout: TIMEOUT_MS });
      }
      await input.run(eventsInEach);
      await page.setViewportSize(SIZE);
      await returnToMenu(page);
    }
    await startRound(page, mode);
  } catch (failure) {
    console.log(`The latest events:\n    ${input.recent.join('\n    ')}`);
    await page.screenshot({ path: 'look/soak.png' }).catch(() => {});
    throw failure;
  }
  await game.close();
}

/** Leaves whatever is open with Escape, as a player would, and the round through the pause menu. */
async function returnToMenu(page: Page): Promise<void> {
  const exits = page.locator('#returnMenuBtn, .launcher-brand').filter({ visible: true });
  // The pause menu opens on the tab that was last chosen.
  const gameTab = page.getByRole('tab', { name: 'Game', exact: true });
  for (let attempt = 0; attempt < 12; attempt++) {
    // A launch on another map loads the window again.
    await page.waitForFunction(() => '__qv' in globalThis, undefined, { timeout: TIMEOUT_MS });
    if (await gameTab.isVisible()) await gameTab.click({ timeout: TIMEOUT_MS });
    if ((await exits.first().isVisible()) && (await exits.first().evaluate(isOnTop))) {
      await exits.first().click({ timeout: TIMEOUT_MS });
      if (await page.locator('.launcher-brand').isVisible()) return;
    }
    await pressEscape(page);
  }
  throw new Error('There is no way back to the menu');
}

/** False if a screen, such as the console, covers the element. Runs in the page, so it has no closure. */
function isOnTop(element: Element): boolean {
  element.scrollIntoView({ block: 'nearest' });
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

/** Starts a round through the menu, and plays until its clock moves. */
async function startRound(page: Page, mode: string): Promise<void> {
  await page.locator('.launcher-brand').click();
  await page.getByRole('navigation').getByRole('button', { name: 'Play', exact: true }).click();
  const label = await page.evaluate((mode) => __qv.world.modes[mode]?.label ?? '', mode);
  await page.getByRole('group', { name: 'Game mode' }).getByRole('button', { name: label }).click();
  await page.getByRole('group', { name: 'Map' }).getByRole('button', { name: 'Port Ember' }).click();
  await page.getByRole('button', { name: 'Start Game' }).click({ timeout: TIMEOUT_MS });
  // The window may load again with the round's map. Then the browser may want a click before it captures the mouse.
  const hasStarted = () =>
    '__qv' in globalThis &&
    __qv.world.playing &&
    __qv.world.player?.alive &&
    (__qv.world.time > 0.2 || document.querySelector('#entryPrompt')?.checkVisibility());
  await page.waitForFunction(hasStarted, undefined, { timeout: TIMEOUT_MS });
  const entryPrompt = page.locator('#entryPrompt');
  if (await entryPrompt.isVisible()) await entryPrompt.click({ timeout: TIMEOUT_MS });
  await page.waitForFunction(() => __qv.world.time > 0.2, undefined, { timeout: TIMEOUT_MS });
}
