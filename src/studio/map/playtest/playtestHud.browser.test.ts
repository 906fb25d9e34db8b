// What a playtest shows: an authored HUD that takes the cursor, a screen of the mode's HUD panel, and the death screen.
import { expect, test } from 'vitest';
import { mapReady } from '#testing/browser/mapControls.ts';
import { openStudioShell } from '#testing/browser/openStudioShell.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { clickAction } from '#testing/browser/studioControls.ts';
import { modePackage } from '#testing/testContent.ts';

const MARKET = `
  import { GameMode, ModeHud } from '../../../js/sdk/modes.js';

  class Panel extends ModeHud {
    // Throws without the player's state.
    held = this.ui.state.weapon.kind;
    gold = this.ui.counter({ label: 'Gold' });
    shop = this.ui.screen({ id: 'market.shop', element: this.root.appendChild(document.createElement('p')) });
    constructor(...args) {
      super(...args);
      this.root.lastChild.textContent = 'Bread';
    }
    update({ gold }) {
      this.gold.update({ value: gold });
    }
    onKey(code) {
      return code === 'KeyB' && this.shop.open() !== null;
    }
  }

  export default class extends GameMode {
    static label = 'Market';
    static Hud = Panel;
    static provides = { huds: ['market.trader'] };
    static install({ ui }) {
      ui.hud.define('market.trader', { children: [{ id: 'sell', kind: 'button', label: 'Sell' }] });
    }
    gold = 5;
    trades = true;
    setup() {
      this.api.ui.hud.present('market.trader', {
        read: () => ({ cursor: this.trades }),
        press: () => this.gold++,
        dismiss: () => (this.trades = false),
      });
    }
    status() {
      return { gold: this.gold };
    }
  }`;

test("a playtest's screens take the cursor until they close, and a death is explained", async () => {
  const { page } = await openStudioShell({ workspace: 'map', files: modePackage('market', MARKET) });
  const isLooking = () => page.evaluate(() => document.pointerLockElement !== null);
  await mapReady(page);
  await page.locator('#test-mode').selectOption('market', { force: true });
  await clickAction(page, 'play');
  await page.locator('#viewport canvas').click({ button: 'right', position: { x: 200, y: 300 } });
  await page.getByRole('button', { name: 'Sell' }).click();
  await page.locator('#studio-mode-hud', { hasText: /Gold\s*6/i }).waitFor();
  expect(await isLooking()).toBe(false);

  await page.keyboard.press('Escape');
  await expect.poll(isLooking).toBe(true);
  await page.keyboard.press('KeyB');
  await page.getByText('Bread').waitFor();
  await expect.poll(isLooking).toBe(false);
  await page.keyboard.press('Escape');
  await page.getByText('Bread').waitFor({ state: 'hidden' });
  await expect.poll(isLooking).toBe(true);

  await page.evaluate(() => {
    const player = __studio.world?.player;
    player?.damage(1000, undefined, player);
  });
  await page.getByRole('region', { name: 'Death' }).getByText('You killed yourself').waitFor();
});

test("a mode's HUD that needs the player's character appears with it", async () => {
  expectPageErrors(/The HUD hook constructor failed/);
  const lobby = `import { GameMode, ModeHud } from '../../../js/sdk/modes.js';
    export default class extends GameMode {
      static label = 'Lobby';
      static Hud = class extends ModeHud {
        team = this.ui.notice({ anchor: 'top-left', text: 'You play for ' + this.world.player.team });
        own = this.root.append('Without a position');
      };
      join() {}
      update() {
        const [participant] = this.world.participants;
        if (this.world.time > 0.5 && !participant.character) {
          this.spawnParticipant(participant, this.game.map.start(), { team: 'red' });
        }
      }
    }`;
  const { page } = await openStudioShell({ workspace: 'map', files: modePackage('lobby', lobby) });
  await mapReady(page);
  await page.locator('#test-mode').selectOption('lobby', { force: true });
  await clickAction(page, 'play');
  await page.locator('#viewport canvas').click({ button: 'right', position: { x: 200, y: 300 } });
  await page.getByText('You play for red').waitFor();
  // What it adds itself looks like the widgets, and isn't behind them.
  const look = (text: string) =>
    page.getByText(text).evaluate((element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return { top, bottom, color: getComputedStyle(element).color };
    });
  const widget = await look('You play for red');
  await expect.poll(async () => (await look('Without a position')).top).toBeGreaterThanOrEqual(widget.bottom);
  expect((await look('Without a position')).color).toBe(widget.color);
});
