import { expect, test } from 'vitest';
import type { PackageApi } from '#game/packages/packageApi.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { ModeHud } from '#sdk/hud/modeHud.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { modePackage } from '#testing/testContent.ts';
import type { WorldScreen } from '../uiViews/worldScreen.ts';
import { countHudWrites } from './testing/countHudWrites.ts';
import { SHOWCASE } from './testing/showcaseMode.ts';

const MARKUP = '<img src=x class="injected">';

async function openShowcase(): Promise<Game> {
  const game = await openGame({ ...SHOWCASE, size: [1000, 600] });
  await game.play();
  await game.step();
  return game;
}

async function show(game: Game, shown: object): Promise<void> {
  await game.evaluate(({ world }, shown) => void Object.assign(world.mode ?? {}, { shown }), shown);
  await game.step();
}

/** What the panel and the mode have logged since the last call, and the open screens. */
const events = (game: Game) =>
  game.evaluate(({ game, world }) => {
    const logs = [game.hud.panel.current, world.mode] as unknown as { log: string[] }[];
    return [...logs.flatMap(({ log }) => log.splice(0)), ...game.screens.inspect().stack.map(({ id }) => id)];
  });

test('dialogs, screens and authored HUDs take input through the screen stack, and show text as text', async () => {
  const game = await openShowcase();
  const { page } = game;
  await show(game, { name: MARKUP });
  expect(await page.evaluate(countHudWrites)).toEqual({ writes: 0, statusesPerFrame: 1 });
  for (const view of ['.zb-ui-list', '.zb-ui-marker', '.qv-ui-list', '.zb-hud-text', '.zb-hud-notice']) {
    expect(await page.textContent(view)).toContain(MARKUP);
  }
  // Authored bars look as on the Studio's canvas, not as those of the HUD kit.
  expect(await page.locator('.zb-hud-bar').evaluate((bar) => getComputedStyle(bar).borderRadius)).not.toBe(
    '3px',
  );

  for (const key of ['KeyM', 'Tab', 'Enter']) await page.keyboard.press(key);
  expect(await events(game)).toEqual(['vote', 'hud.dialog-1']);
  await page.keyboard.press('Escape');
  expect(await events(game)).toEqual(['dialog closed']);

  await game.evaluate(({ game, world }) => {
    const panel = game.hud.panel.current as ModeHud & { log: string[] };
    panel.el('button', 'without-position', {
      textContent: 'Barter',
      onclick: () => panel.log.push('barter'),
    });
    world.openScreen(world.viewer, 'showcase.shop');
  });
  for (const text of ['Leave (F)', 'Sell', 'As a gift', 'Barter']) {
    await page.getByText(text, { exact: true }).click();
  }
  expect(await events(game)).toEqual(['leave', 'sell', 'gift', 'barter', 'showcase.shop']);
  const isCovered = page.locator('.without-position').evaluate((button) => {
    const { bottom = 0 } = document.getElementById('status')?.getBoundingClientRect() ?? {};
    return button.getBoundingClientRect().top < bottom;
  });
  expect(await isCovered).toBe(false);
  await game.evaluate(({ world }) => world.openScreen(world.viewer, 'showcase.shop', { action: 'close' }));
  expect(await events(game)).toEqual(['mode']);

  expect(await page.getByRole('button', { name: 'Go' }).isDisabled()).toBe(true);
  for (const choice of [undefined, { token: 'side', title: MARKUP, labels: ['North', MARKUP] }]) {
    await show(game, { cursor: true, choice });
    expect(await page.locator('#prompts').evaluate((it) => getComputedStyle(it).visibility)).toBe('hidden');
  }
  await page.getByRole('button', { name: 'Go' }).click();
  const menu = page.locator('.zb-hud-choice');
  // A shop's buttons may lie behind it.
  expect(await menu.evaluate((it) => getComputedStyle(it).backgroundColor)).not.toContain('/');
  await game.evaluate(({ world }) => {
    const { huds } = world.packages as PackageManager;
    huds.define('late.map', { children: [{ id: 'map', kind: 'button', width: 1280, height: 720 }] });
    const isShown = () => Object.hasOwn(Reflect.get(world.mode ?? {}, 'shown'), 'choice');
    huds.present('late.map', { read: () => (isShown() ? { cursor: true } : undefined) });
  });
  await game.step();
  await menu.locator('button').last().click();
  expect(await events(game)).toEqual(['go', 'side1', 'engine.authored-hud']);
  expect(await page.locator('.injected').count()).toBe(0);

  // Escape leads from one package's menu to the next one's, in the next round too.
  await show(game, {});
  for (let round = 0; round < 2; round++) {
    await game.evaluate(({ world }) => {
      const { huds } = world.packages as PackageManager;
      for (const title of ['Side', 'Bonus']) {
        const choice = { token: '1', title, labels: ['Yes'] };
        const read = () => ({ cursor: true, choice });
        const remove = huds.overlay(`${title.toLowerCase()}.overlay`, { read, dismiss: () => remove() });
      }
    });
    for (const title of ['Bonus', 'Side']) {
      await game.step();
      expect(await page.locator('.zb-hud-choice:visible > b').allTextContents()).toEqual([title]);
      await page.keyboard.press('Escape');
    }
    await game.step();
    expect(await events(game)).toEqual([]);
  }

  // One that appears behind the chat or the list of players, and the inventory, is still there after Escape.
  for (const front of ['Enter', 'F2']) {
    await show(game, {});
    for (const key of ['KeyG', front]) await page.keyboard.press(key);
    await show(game, { cursor: true });
    for (const left of [['engine.inventory', 'engine.authored-hud'], ['engine.authored-hud']]) {
      await page.keyboard.press('Escape');
      expect(await events(game)).toEqual(left);
    }
  }

  // So is a screen that the mode opens behind the inventory or the pause menu.
  await show(game, {});
  for (const front of ['KeyG', 'Escape']) {
    await page.keyboard.press(front);
    await game.evaluate(({ world }) => world.openScreen(world.viewer, 'showcase.shop'));
    await page.keyboard.press('Escape');
    expect(await events(game)).toEqual(['showcase.shop']);
    await page.keyboard.press('Escape');
    expect(await events(game)).toEqual(['back']);
  }

  // While a dialog is in front, Escape doesn't close the inventory behind it.
  await show(game, {});
  for (const key of ['KeyG', 'KeyM']) await page.keyboard.press(key);
  await show(game, { cursor: true });
  await page.keyboard.press('Escape');
  expect(await events(game)).toContain('engine.inventory');

  // A screen that the mode opens during setup reaches the new round's panel.
  await page.evaluate(() => __qv.start({ mode: 'showcase', shop: true }));
  expect(await events(game)).toEqual(['showcase.shop']);

  // A shop that stays open doesn't cover the result and the way out.
  await game.evaluate(({ world }) => world.endMatch('over'));
  await game.step(3);
  await game.evaluate(({ world }) => world.openScreen(world.viewer, 'showcase.shop'));
  const front = await page.getByText('Sell', { exact: true }).evaluate((button) => {
    const { x, y } = button.getBoundingClientRect();
    return document.elementFromPoint(x + 1, y + 1)?.closest('#end, #hud')?.id;
  });
  expect(front).toBe('end');
});

test('a failing panel costs only itself, and leaves nothing for the next round', async () => {
  const game = await openShowcase();
  const result = await game.evaluate(({ game, world, player }) => {
    const logged: string[] = [];
    console.error = (line) => logged.push(line.replace(/ \(at .*/, ''));
    Object.assign(world.mode ?? {}, { shown: { fail: true } });
    player.health = 40;
    for (let n = 0; n < 3; n++) __qv.step(0, 0);
    const health = document.getElementById('hpNum')?.textContent;

    const panel = game.hud.panel.current;
    if (!panel?.ui) throw new Error('No panel');
    panel.ui.base({ crosshair: false, slots: { anchor: 'top-right' } });
    panel.ui.theme({ accent: '#f00' });
    // Runs while the panel is being destroyed.
    const onClose = () => void panel.ui?.marker({ at: player.pos });
    panel.ui.screen({ id: 'showcase.last', onClose }).open();
    const Hud = class extends (panel.constructor as typeof Object) {
      constructor(...args: []) {
        super(...args);
        throw new Error('Broken constructor');
      }
    };
    game.hud.setMode({ definition: { Hud } });
    game.hud.panel.create();
    const left =
      '.zb-ui, .zb-ui-marker, #modeHud > *, [data-hud-suppressed], .zb-hud-managed, [style*="--hud-accent"]';
    return { logged, health, left: [...document.querySelectorAll(left)].map(({ id }) => id).sort() };
  });
  expect(result).toEqual({
    logged: [
      'The HUD hook update failed: Broken panel',
      'The HUD hook constructor failed: Broken constructor',
    ],
    health: '40',
    left: ['mode', 'status', 'toolHint', 'vehHint', 'weapon'],
  });
});

test('a dialog that opens with the panel takes no clicks from the main menu', async () => {
  const files = modePackage(
    'greeting',
    `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static Hud = class extends ModeHud {
        constructor(...host) {
          super(...host);
          this.ui.dialog({ title: 'Welcome' }).open();
          this.ui.screen({ id: 'greeting.rules' });
        }
      };
      join(participant) {
        super.join(participant);
        this.game.screens.open(participant, 'greeting.rules');
      }
    }`,
  );
  const game = await openGame({ mode: 'greeting', files });
  await game.page.getByRole('button', { name: 'Resume session' }).click();
  await game.page.getByRole('heading', { name: 'Welcome' }).waitFor();
});

test("a panel that can't be made without the player's character is made again when that arrives", async () => {
  expectPageErrors(/The HUD hook constructor failed/);
  const files = modePackage(
    'waves',
    `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    let attempts = 0;
    export default class extends GameMode {
      static Hud = class extends ModeHud {
        attempt = ++attempts;
        notice = this.ui.notice({ text: this.world.player.team + ', attempt ' + this.attempt });
      };
      static commands = { enter: { run: 'enter' } };
      join() {}
      enter(participant) { this.spawnParticipant(participant, this.game.map.start(), { team: 'red' }); }
    }`,
  );
  const game = await openGame({ mode: 'waves', files });
  await game.play();
  await game.step(0.1);
  await game.evaluate(({ world }) => world.command('enter'));
  await game.step(0.1);
  expect(await game.page.locator('.zb-ui-notice').allTextContents()).toEqual(['red, attempt 2']);
});

test('the kit and the view refuse bad input, and everything after their end', async () => {
  const game = await openShowcase();
  const messages = await game.evaluate(({ game, world }) => {
    const { ui, view } = game.hud.panel.current ?? {};
    if (!ui || !view) throw new Error('No panel');
    const widget = ui.bar();
    widget.destroy();
    const endRound = () => game.hud.setMode(world.mode);
    const calls = [
      () => ui.theme({ radius: 33 }),
      () => ui.theme({ accent: '#12345' }),
      () => ui.panel({ width: 59 }),
      () => ui.base({ score: true } as object),
      () => widget.update({}),
      () => view.rememberPreferences({ side: 'north' }),
      () => view.controls.keyLabel('shooter', 'constructor'),
      () => view.project({ x: Number.NaN, y: 0, z: 0 }),
      () => [endRound(), view.playing],
      () => ui.panel(),
    ];
    return calls.map((call) => {
      try {
        return call();
      } catch (failure) {
        return (failure as Error).message;
      }
    });
  });
  expect(messages).toEqual([
    'HUD radius must be 0–32',
    'HUD colors must be hex colors',
    'Invalid HUD layout; use an anchor, order, width and detail flag',
    'Unknown base HUD part: score',
    'HUD widget is destroyed',
    'Undeclared or invalid player preference',
    'Unknown control action',
    'Expected a finite HUD position',
    'HUD view is disposed',
    'HUD UI has been destroyed',
  ]);
});

test('a lane takes drawings, widgets and meters, in the order of their numbers', async () => {
  const game = await openShowcase();
  const shown = await game.evaluate(({ game }) => {
    const { current: panel } = game.hud.panel;
    if (!panel?.ui) throw new Error('No panel');
    const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
    drawing.innerHTML = '<circle r="5" />';
    panel.ui.dock(drawing, { anchor: 'bottom-right', order: 0.3 });
    panel.show(drawing.firstElementChild as SVGElement, false);
    const widgets = [0.4, 0.2].map((order) =>
      panel.ui?.panel({ anchor: 'bottom-right', order, value: order }),
    );
    const top = (element?: Element) => element?.getBoundingClientRect().top ?? 0;
    const [last, first] = widgets.map((widget) => top(widget?.element));
    const circle = drawing.firstElementChild as Element;
    panel.core.setLine('');
    panel.ui.base({ health: { anchor: 'bottom-right' } });
    return [
      Number(first) < top(drawing) && top(drawing) < Number(last),
      getComputedStyle(circle).display,
      document.getElementById('healthMeter')?.checkVisibility(),
      // Nothing is left in it.
      document.getElementById('status')?.checkVisibility(),
    ];
  });
  expect(shown).toEqual([true, 'none', true, false]);
});

test('the lanes keep clear of touch controls', async () => {
  const game = await openShowcase();
  const lanes = await game.evaluate(({ game, input }) => {
    const box = (name: string, place: string) =>
      `<div class="${name}" style="position:fixed;${place}"></div>`;
    const stick = box('touch-stick', 'left:20px;bottom:20px;width:100px;height:100px');
    const toolbar = box('touch-toolbar', 'right:0;top:0;width:460px;height:40px');
    // Boxes of known sizes take the place of the real controls.
    game.touch.dispose();
    document.body.insertAdjacentHTML('afterbegin', `<div id="touchControls">${stick}${toolbar}</div>`);
    input.touchActive = true;
    const { layout } = game.hud;
    const { density } = layout.update();
    const boxOf = (anchor: 'bottom-left' | 'bottom-right' | 'top-center') =>
      layout.lanes.get(anchor)?.getBoundingClientRect();
    return [density, boxOf('bottom-left')?.bottom, boxOf('bottom-right')?.bottom, boxOf('top-center')?.top];
  });
  expect(lanes).toEqual(['compact', 600 - 128, 600 - 12, 48]);
});

test('a world screen sends the action of the button that a ray hits, until the round ends', async () => {
  const game = await openShowcase();
  const result = await game.evaluate(({ world }) => {
    const actions: string[] = [];
    const { ui } = world.packages.modeApi() as PackageApi;
    const options = { onAction: (action: string) => actions.push(action) };
    const screen = ui.screen('ui.shop', options) as WorldScreen;
    screen.update({ items: [{ text: 'Rifle', action: 'rifle' }] });
    // The first offer spans the pixel rows 62 to 98 of 512; the panel spans the heights 3 to 1.
    const click = (row: number, distance = 3) =>
      screen.interact({ x: 0, y: 3 - row / 256, z: distance }, { x: 0, y: 0, z: -2 });
    const hits = [click(80), click(58), click(80, 4.5)];
    __qv.start({ mode: 'showcase' });
    return { hits: [...hits, click(80)], actions, isInScene: screen.mesh.parent !== null };
  });
  expect(result).toEqual({ hits: [true, false, false, false], actions: ['rifle'], isInScene: false });
});

test('packages can still use device codes, a launcher menu and the saved team choice', async () => {
  const game = await openShowcase();
  const used = await game.evaluate(({ game }) => ['KeyJ', 'KeyM'].map((code) => game.hud.onKey(code)));
  expect([used, await events(game)]).toEqual([[false, true], ['hud.dialog-1']]);

  // As text, because the test runner would rewrite the import.
  const result = await game.page.evaluate(`import('/js/sdk/legacy.js').then((sdk) => {
    const nothing = sdk.savedTeamChoice();
    const start = (choice) => sdk.rememberTeamChoice('showcase', choice);
    class Menu extends sdk.ModeMenu { static css = '.legacy-menu {}'; }
    const [menu] = [1, 2].map(() => new Menu(document.createElement('div'), { start }));
    menu.start({ team: 'red', class: 7, hat: 'tall' });
    const styles = [...document.querySelectorAll('style')].filter((it) => it.textContent === Menu.css);
    return [nothing, sdk.savedTeamChoice(), styles.length, localStorage['zembrick.playerPreferences.v1']];
  })`);
  expect(result).toEqual([{}, { team: 'red' }, 1, '{"modes":{"showcase":{"team":"red"}}}']);
});
