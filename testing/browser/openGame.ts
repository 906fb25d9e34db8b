// Opens the built game's real page for browser tests and for `npm run look`.
import { resolve } from 'node:path';
import type { JSHandle, Page } from 'playwright-core';
import { type ClientPreferences, PREFERENCES_KEY } from '#client/settings/clientPreferences.ts';
import { type ContentOptions, installContent } from '../testContent.ts';
import { openGamePage } from './gameBrowser.ts';
import {
  createScope,
  disableDrawing,
  type FreeCamera,
  type GameScope,
  isMouseCaptured,
  renderStill,
  seedRandom,
  takeOverFrames,
} from './gamePage.ts';
import { openGames } from './openGames.ts';
import { startPageServer } from './servedPages.ts';

export const SCREENSHOT_FOLDER = resolve(import.meta.dirname, '../../look');
const FRAMES_PER_SECOND = 60;
/** Software rendering of the city on a busy machine takes minutes. */
const RENDER_TIMEOUT_MS = 300_000;

export interface GameOptions extends ContentOptions {
  /** Compiles shaders and draws pixels, which is slow in software. Default: false. */
  readonly draw?: boolean;
  /** Runs frames on the display's clock, instead of through `step`. Default: false. */
  readonly realTime?: boolean;
  /** Pixels. Default: 480 × 270. */
  readonly size?: readonly [width: number, height: number];
  /** Emulates a touch screen, which turns the touch controls on. Default: false. */
  readonly touch?: boolean;
  /** Runs in the page before its own scripts. It has no closure. */
  readonly beforeLoad?: () => void;
  /** Saved before the page loads. The graphics preset defaults to "low". */
  readonly preferences?: Partial<ClientPreferences>;
}

/** Drives a game page. */
export interface GameControls {
  readonly page: Page;
  /** Runs a callback in the page: `game.evaluate(({ player }, x) => player.pos.x - x, 3)`. It has no closure. */
  readonly evaluate: JSHandle<GameScope>['evaluate'];
  /** Clicks or taps the button that starts or resumes play, and waits for pointer lock. */
  play(button?: string): Promise<void>;
  /** Runs whole frames (input, simulation, presentation, camera) for `seconds` at 60 Hz; one by default. */
  step(seconds?: number): Promise<void>;
  /** Holds keys, such as "ShiftLeft+KeyW", for `seconds` of frames. */
  hold(keys: string, seconds?: number): Promise<void>;
  /** Moves the locked pointer by some pixels; the next step sees it. */
  moveMouse(dx: number, dy: number): Promise<void>;
  /** Returns a PNG of the page, and saves it as `look/<name>.png` if it has a name. */
  screenshot(name?: string, camera?: FreeCamera): Promise<Buffer>;
}

export interface Game extends GameControls {
  /** In tests this is automatic: after the test that opened the game, or else after the file. */
  close(): Promise<void>;
}

/** Resolves once the round is set up, its shaders are compiled, and the main menu offers to resume it. */
export async function openGame(options: GameOptions = {}): Promise<Game> {
  const content = installContent(options);
  const server = await startPageServer(content.roots);
  const { page, close } = await openGamePage(options.size ?? [480, 270], options.touch);
  const handle = {
    async close() {
      if (!openGames.delete(handle)) return;
      await close();
      server.close();
      content.remove();
    },
  };
  openGames.add(handle);
  try {
    const { map, mode } = content;
    await load(page, `${server.address}?${new URLSearchParams({ map, mode })}`, options);
    await page.evaluate(startRound, { map, mode, settings: options.settings });
    return { ...(await createControls(page, options)), ...handle };
  } catch (error) {
    await handle.close();
    throw error;
  }
}

/** Loads a game page that is already open, such as a window of the started program, and stays in its main menu. */
export async function controlPage(page: Page, options: GameOptions = {}): Promise<GameControls> {
  const { map = 'city' } = options;
  await load(page, new URL(`/index.html?${new URLSearchParams({ map })}`, page.url()).href, options);
  await page.evaluate(() => __qv.game.warmUp);
  return createControls(page, options);
}

async function load(
  page: Page,
  address: string,
  { draw, preferences, beforeLoad }: GameOptions,
): Promise<void> {
  // `tsx` wraps named functions in this helper, also those that are serialized into the page.
  await page.addInitScript('globalThis.__name = (value) => value');
  await page.addInitScript(seedRandom);
  if (!draw) await page.addInitScript(disableDrawing);
  if (beforeLoad) await page.addInitScript(beforeLoad);
  await page.addInitScript(
    ({ key, value }) => {
      if (!localStorage.getItem(key)) localStorage.setItem(key, value);
    },
    { key: PREFERENCES_KEY, value: JSON.stringify({ graphicsPreset: 'low', ...preferences }) },
  );
  await page.goto(address);
  const hasSettled = () => '__qv' in globalThis || document.querySelector('.recovery') !== null;
  await page.waitForFunction(hasSettled, undefined, {
    polling: 20,
    timeout: RENDER_TIMEOUT_MS,
  });
  if (!(await page.evaluate("'__qv' in globalThis"))) {
    throw new Error(`The game did not start: ${await page.getByRole('alert').innerText()}`);
  }
}

/** Runs in the page, which falls back silently to other content where a test has to fail. */
async function startRound({ map, mode, settings }: Pick<ContentOptions, 'map' | 'mode' | 'settings'>) {
  const { world, game, mainMenu } = __qv;
  await game.warmUp;
  if (world.map.def.id !== map) throw new Error(`The map "${map}" is not available`);
  if (!world.modes[mode ?? '']) throw new Error(`The mode "${mode}" is not available`);
  if (settings || world.modeId !== mode) {
    // Throws the reason why the mode can't start.
    __qv.start({ mode, settings });
    __qv.backToMenu();
  }
  // Loose objects come to rest.
  for (let step = 0; step < 40; step++) world.simulate(1 / 60);
  // Resuming, unlike starting, keeps what a test arranges before it plays.
  mainMenu.sessionStarted = true;
  mainMenu.open();
}

async function createControls(page: Page, { draw, realTime, touch }: GameOptions): Promise<GameControls> {
  // As text, because the test runner would rewrite the import.
  const sdk = await page.evaluateHandle<Pick<GameScope, 'V'>>("import('/js/sdk/index.js')");
  const scope = await sdk.evaluateHandle(createScope);
  const frames = realTime ? undefined : await page.evaluateHandle(takeOverFrames);
  const step = async (seconds = 1 / FRAMES_PER_SECOND): Promise<void> => {
    if (!frames) throw new Error('A game that runs in real time cannot be stepped');
    await frames.evaluate((driver, count) => driver.run(count), Math.round(seconds * FRAMES_PER_SECOND));
  };
  let pointer = { x: 0, y: 0 };
  return {
    page,
    evaluate: scope.evaluate.bind(scope),
    step,
    async play(name) {
      // In a narrow window, only the menu's Home page has the navigation column.
      if (!name && (await page.getByText('Use the logo to return home').isVisible())) {
        await page.getByRole('button', { name: 'Zembrick home' }).click();
      }
      const button = page.getByRole('button', { name: name ?? /^Resume (session|game)$/ });
      if (touch) return button.tap({ timeout: RENDER_TIMEOUT_MS });
      await button.hover({ timeout: RENDER_TIMEOUT_MS });
      const { x = 0, y = 0, width = 0, height = 0 } = (await button.boundingBox()) ?? {};
      pointer = { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
      await page.mouse.click(pointer.x, pointer.y);
      await page.waitForFunction(isMouseCaptured, undefined, { timeout: RENDER_TIMEOUT_MS });
    },
    async hold(keys, seconds) {
      for (const key of keys.split('+')) await page.keyboard.down(key);
      await step(seconds);
      for (const key of keys.split('+')) await page.keyboard.up(key);
    },
    async moveMouse(dx, dy) {
      pointer = { x: pointer.x + dx, y: pointer.y + dy };
      // The game discards long jumps as glitches of pointer lock.
      await page.mouse.move(pointer.x, pointer.y, { steps: Math.ceil(Math.hypot(dx, dy) / 40) || 1 });
    },
    async screenshot(name, camera) {
      if (draw) await scope.evaluate(renderStill, camera);
      const path = name && resolve(SCREENSHOT_FOLDER, `${name}.png`);
      return page.screenshot({ path, timeout: RENDER_TIMEOUT_MS });
    },
  };
}
