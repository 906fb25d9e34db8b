// The screens over a running game, with real keyboard and mouse events.
import { expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { composeWord } from '#testing/browser/composeWord.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { takePageErrors } from '#testing/browser/pageErrors.ts';
import { modePackage } from '#testing/testContent.ts';

const size = [900, 600] as const;

const stateOf = (game: Game) =>
  game.evaluate(({ world, game }) => [world.state, ...game.screens.inspect().stack.map(({ id }) => id)]);
const focused = ({ page }: Game) => page.locator(':focus').textContent();
const isLocked = ({ page }: Game) => page.waitForFunction(() => __qv.input.locked);

const pressEscape = ({ page }: Game) => page.keyboard.press('Escape');

/** Types a line into the open console, and returns the last row of its output. */
async function run({ page }: Game, line: string): Promise<string | null> {
  await page.keyboard.type(`${line}\n`);
  return page.locator('.console-output > p').last().textContent();
}

test('the pause menu stops time, works by keyboard, and leads to the main menu and back', async () => {
  const game = await openGame({ size });
  const { page } = game;
  await game.play();
  await pressEscape(game);
  const time = await game.evaluate(({ world }) => world.time);
  await game.step(0.5);
  expect(await game.evaluate(({ world }) => world.time)).toBe(time);
  expect(await stateOf(game)).toEqual(['paused', 'engine.system']);

  await page.keyboard.press('Tab');
  for (const tab of ['Settings', 'This server', 'Game']) {
    await page.keyboard.press('ArrowRight');
    expect(await focused(game)).toBe(tab);
    expect(await seriousViolations(page)).toEqual([]);
  }
  await pressEscape(game);
  expect(await stateOf(game)).toEqual(['play']);
  await isLocked(game);

  // Losing pointer lock pauses too. The focus wraps around from the tabs to the last button.
  await page.evaluate(() => document.exitPointerLock());
  await page.getByText('Your session is paused.').waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  expect(await focused(game)).toBe('Return to Menu');
  const lockRequests = await game.evaluate(({ input }) => input.lockRequest);
  await page.keyboard.press('Enter');
  expect(await stateOf(game)).toEqual(['menu']);
  expect(await game.evaluate(({ input }) => input.lockRequest)).toBe(lockRequests);
  await game.play();
  expect(await stateOf(game)).toEqual(['play']);
});

test('chat takes the keyboard, sends text as text, and previews it', async () => {
  const game = await openGame({ size });
  const { page } = game;
  await game.play();
  // Slow frames leave timers no turn before the first letter is typed.
  const focusedAtOnce = await page.evaluate(() => {
    for (const type of ['keydown', 'keyup'])
      document.body.dispatchEvent(new KeyboardEvent(type, { code: 'Enter', bubbles: true }));
    return document.activeElement?.getAttribute('aria-label');
  });
  expect(focusedAtOnce).toBe('Chat message');
  const destination = () => page.textContent('.chat-destination');
  const first = await destination();
  await page.keyboard.press('ArrowRight');
  expect(await destination()).not.toBe(first);
  await page.keyboard.press('ArrowLeft');
  await game.hold('KeyW', 0.3);
  expect(await game.evaluate(({ player }) => player.moving)).toBe(false);
  await page.mouse.click(700, 100);
  await page.keyboard.type(' <b>');
  await page.click('.chat-history');
  await page.locator('.chat-entry input:focus').waitFor();
  await page.keyboard.type('hi</b>');
  expect(await seriousViolations(page)).toEqual([]);
  await page.keyboard.press('Enter');
  expect(await page.textContent('.chat-passive .chat-row')).toBe('Public You: w <b>hi</b>');
  await isLocked(game);

  // As after a line that the server refused.
  await game.evaluate(({ game }) => {
    game.chat.draft = 'old';
  });
  await page.keyboard.press('Enter');
  await page.locator('.chat-entry input:focus').waitFor();
  await page.keyboard.type('new');
  expect(await page.inputValue('.chat-entry input')).toBe('new');
  await page.keyboard.press('Escape');
  expect(await stateOf(game)).toEqual(['play']);

  // Mixed with English words, Hebrew is only readable from right to left. The game's own messages are English.
  await game.evaluate(({ game }) => {
    for (const kind of ['participant', 'system'])
      game.chat.message({ message: { sender: { kind, name: 'דני' }, text: 'שלום killed דני' } });
  });
  const rows = page.locator('.chat-row', { hasText: 'שלום' });
  await rows.nth(1).waitFor();
  const texts = rows.locator('bdi');
  const directions = await texts.evaluateAll((all) => all.map((text) => getComputedStyle(text).direction));
  expect(directions).toEqual(['rtl', 'ltr']);

  await page.keyboard.press('g');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Send' }).click();
  expect(await stateOf(game)).toEqual(['play', 'engine.inventory']);
});

test('a script fills in the console and the chat, and submits them', async () => {
  const game = await openGame({ size });
  await game.play();
  const sent = await game.page.evaluate(async () => {
    const { developerConsole, chat, communication } = __qv;
    const write = (label: string, value: string) =>
      Object.assign(document.querySelector(`[aria-label="${label}"]`) ?? {}, { value });
    developerConsole.show();
    write('Console command', 'version');
    // Redraws the panel.
    await developerConsole.refresh();
    await developerConsole.submit();
    developerConsole.hide();
    chat.show();
    write('Chat message', 'hello');
    chat.setNote('Bo is typing');
    await chat.submit();
    return [developerConsole.history.at(-1), communication.messages.at(-1)?.text];
  });
  expect(sent).toEqual(['version', 'hello']);
});

test('the console completes and runs the host commands', async () => {
  const game = await openGame({ size });
  const { page } = game;
  await game.play();
  // Held until it repeats, the key types nothing into what it opened.
  await page.keyboard.down('Backquote');
  await game.step();
  await page.keyboard.down('Backquote');
  await page.keyboard.up('Backquote');
  await page.keyboard.type('times');
  // Hungarian keyboards have their 0 where others have the backquote.
  await page.getByLabel('Console command').dispatchEvent('keydown', { code: 'Backquote', key: '0' });
  expect(await seriousViolations(page)).toEqual([]);
  await page.keyboard.press('Tab');
  expect(await run(game, '0.5')).toBe('Simulation speed 0.5');
  const before = await game.evaluate(({ world }) => world.time);
  await game.step(1);
  expect((await game.evaluate(({ world }) => world.time)) - before).toBeCloseTo(0.5);

  expect(await run(game, 'noclip')).toMatch(/^Noclip on/);
  await game.evaluate(({ player }) => void player.pos.setY(5));
  expect(await run(game, 'noclip')).toBe('Noclip off');
  expect(await run(game, 'fps')).toBe('Performance overlay on');
  await game.step();
  expect(await page.innerText('#performanceOverlay')).toContain('Characters: 1 · RTT local play');
  expect(await run(game, 'restart')).toBe('Session restarted');
  expect(await game.evaluate(({ game }) => game.consoleTimeScale)).toBe(1);
  await page.keyboard.type('auth secret');
  expect(await page.getByLabel('Console command').getAttribute('type')).toBe('password');
  expect(await run(game, '')).toBe('Local play already has developer permission');

  // "Resume game" can't lift the console's pause; leaving for the main menu does.
  expect(await run(game, 'pause')).toBe('paused');
  await page.keyboard.press('Backquote');
  await pressEscape(game);
  await page.getByRole('button', { name: 'Resume game' }).click();
  expect(await stateOf(game)).toEqual(['paused']);
  await pressEscape(game);
  await page.getByRole('button', { name: 'Return to Menu' }).click();
  await game.play();
  expect(await stateOf(game)).toEqual(['play']);
});

test.each([
  ['chat', 'Enter', 'Chat message'],
  ['console', 'Backquote', 'Console command'],
])('Escape gives up the word that an input method composes, not the %s', async (screen, key, label) => {
  const game = await openGame({ size });
  const { page } = game;
  await game.play();
  await page.keyboard.press(key);
  await page.getByLabel(label).and(page.locator(':focus')).waitFor();
  await page.keyboard.type('say ');
  await composeWord(page, 'ni');
  await pressEscape(game);
  expect(await stateOf(game)).toContain(`engine.${screen}`);
  expect(await page.getByLabel(label).inputValue()).toMatch(/^say /);
});

test('a pending death stays under the pause menu, and Enter continues it', async () => {
  const game = await openGame({ size });
  await game.play();
  await game.evaluate(({ player }) => void player.damage(1000));
  await game.step(1.5);
  expect(await seriousViolations(game.page)).toEqual([]);
  await pressEscape(game);
  expect(await stateOf(game)).toEqual(['paused', 'engine.death', 'engine.system']);
  await pressEscape(game);
  await game.page.keyboard.press('Enter');
  await game.step();
  expect(await stateOf(game)).toEqual(['play']);
});

test('Escape closes screens also when "Pause / close" is bound to another key', async () => {
  const profiles = { interface: { bindings: { pause: { keys: ['KeyU'] } }, touch: {} } };
  const controls = { touch: 'off', lookSensitivity: 1, scale: 1, leftHanded: false, profiles } as const;
  const game = await openGame({ size, preferences: { controls } });
  const { page } = game;
  await game.play();
  await page.keyboard.press('Enter');
  await page.locator('.chat-entry input:focus').waitFor();
  await page.keyboard.press('Escape');
  expect(await stateOf(game)).toEqual(['play']);
  await page.keyboard.press('F2');
  expect(await stateOf(game)).toEqual(['play', 'engine.communication']);
  await page.keyboard.press('Escape');
  expect(await stateOf(game)).toEqual(['play']);
  await page.keyboard.press('u');
  expect(await stateOf(game)).toEqual(['paused', 'engine.system']);
  await pressEscape(game);
  expect(await stateOf(game)).toEqual(['play']);
});

test.each<[string, (game: Game) => Promise<void>]>([
  [
    'Escape, then Enter',
    async (game) => {
      await pressEscape(game);
      await game.step();
      expect(await stateOf(game)).toEqual(['play', 'engine.death']);
      await game.page.keyboard.press('Enter');
    },
  ],
  ['a click beside the chat', ({ page }) => page.mouse.click(700, 100)],
])('a player who dies while typing can type on, and continues with %s', async (_, continueWith) => {
  const game = await openGame({ size });
  const { page } = game;
  await game.play();
  await page.keyboard.press('Enter');
  await page.locator('.chat-entry input:focus').waitFor();
  await game.evaluate(({ player }) => void player.damage(1000));
  await game.step(1.5);
  await page.keyboard.type('wait');
  expect(await page.inputValue('.chat-entry input')).toBe('wait');
  await continueWith(game);
  await game.step();
  expect(await stateOf(game)).toEqual(['play']);
});

test('the spawn menu stays behind the chat on Escape, and gives way to the death screen', async () => {
  const game = await openGame({ size, mode: 'sandbox' });
  await game.play();
  await game.page.keyboard.press('Enter');
  await game.evaluate(({ world }) => world.openScreen(world.viewer, 'spawnMenu'));
  expect(await stateOf(game)).toEqual(['play', 'engine.chat', 'engine.spawn-menu']);
  await pressEscape(game);
  expect(await stateOf(game)).toEqual(['play', 'engine.spawn-menu']);
  await pressEscape(game);
  await game.page.keyboard.press('Tab');
  await game.step();
  expect(await stateOf(game)).toEqual(['play', 'engine.spawn-menu']);
  await game.evaluate(({ player }) => void player.damage(1000));
  await game.step(1.5);
  expect(await stateOf(game)).toEqual(['play', 'engine.death']);
});

test("a mode's screens capture the cursor; its bad requests and settings are reported once", async () => {
  const files = modePackage(
    'shopper',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static communication = { radioAccess: 'sometimes' };
      shown = {};
      status() { return { ...this.shown }; }
      onDismissUI() { this.shown = {}; }
    }`,
  );
  const game = await openGame({ mode: 'shopper', files });
  const show = async (shown: object) => {
    await game.evaluate(({ world }, shown) => void Object.assign(world.mode!, { shown }), shown);
    await game.step();
  };
  await game.play();
  await show({ shop: true });
  expect(await stateOf(game)).toEqual(['play', 'engine.package-legacy']);
  await pressEscape(game);
  expect(await stateOf(game)).toEqual(['play']);
  await show({ choosing: true });
  await pressEscape(game);
  expect(await stateOf(game)).toEqual(['paused', 'engine.package-legacy', 'engine.system']);

  await game.evaluate(({ world, services }) => services.screens.open(world.viewer!, 'shopper.map'));
  const rows = await game.evaluate(({ game }) => game.developerConsole.rows);
  expect(rows.filter(({ error }) => error).map(({ text }) => text)).toEqual([
    'communication.radioAccess must be "equipped", "carried" or "always"',
    `The mode asked for screen "shopper.map", which this HUD doesn't provide`,
  ]);
});

test('a frame whose interface update throws is still drawn', async () => {
  const game = await openGame();
  await game.play();
  const renderedFrames = () => game.evaluate(({ stage }) => stage.renderer.info.render.frame);
  await game.evaluate(({ game }) => {
    game.chat.update = () => {
      throw new Error('Broken panel');
    };
  });
  const before = await renderedFrames();
  await game.step();
  expect(await renderedFrames()).toBeGreaterThan(before);
  await expect.poll(() => takePageErrors().join()).toContain('Broken panel');
});
