// Opens the pages of games. Tests reuse a browser for one game after the other: their pages run in one process, so that
// only the first game compiles the program.
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, BrowserContext, CDPSession, Page } from 'playwright-core';
import { launchBrowser } from './launchBrowser.ts';

/** The process grows with each game, to 0.9 GB after twelve. */
const MAX_GAMES = 8;
/** Only a page that hangs takes this long to close. */
const CLOSE_TIMEOUT_MS = 10_000;

interface ReusedBrowser {
  readonly browser: Browser;
  readonly context: BrowserContext;
  /** An empty page that keeps the process alive between games. */
  readonly keeper: Page;
  readonly devtools: CDPSession;
  games: number;
}

export interface GamePage {
  readonly page: Page;
  close(): Promise<void>;
}

let isReusing = false;
let idle: ReusedBrowser | undefined;

/** From now on, a browser may stay open after its game is closed, until the returned function is called. */
export function reuseBrowsers(): () => Promise<void> {
  isReusing = true;
  return async () => {
    const unused = idle;
    idle = undefined;
    await unused?.browser.close();
  };
}

export async function openGamePage(
  [width, height]: readonly [width: number, height: number],
  hasTouch = false,
): Promise<GamePage> {
  // A touch screen belongs to all pages of a context.
  if (!isReusing || hasTouch) {
    const browser = await launchBrowser();
    const page = await browser.newPage({ viewport: { width, height }, hasTouch });
    return { page, close: () => browser.close() };
  }
  // A browser lets only one page capture the mouse, so games that are open at once have one each.
  const unused = idle;
  idle = undefined;
  const reused = unused?.browser.isConnected() ? unused : await launchReused();
  reused.games++;
  const page = await reused.context.newPage();
  await page.setViewportSize({ width, height });
  return { page, close: () => release(reused) };
}

async function launchReused(): Promise<ReusedBrowser> {
  const browser = await launchBrowser(['--process-per-site']);
  const context = await browser.newContext();
  const keeper = await context.newPage();
  // The site of all games, whatever their ports.
  const site = 'http://127.0.0.1/';
  await keeper.route(site, (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await keeper.goto(site);
  return { browser, context, keeper, devtools: await context.newCDPSession(keeper), games: 0 };
}

async function release(reused: ReusedBrowser): Promise<void> {
  const isUsable =
    reused.games < MAX_GAMES &&
    (await Promise.race([clear(reused), sleep(CLOSE_TIMEOUT_MS, false, { ref: false })]).catch(() => false));
  if (isUsable && !idle) idle = reused;
  else await reused.browser.close();
}

/** Closes the game's pages and deletes what they stored. Returns whether the process still runs. */
async function clear({ context, keeper, devtools }: ReusedBrowser): Promise<boolean> {
  for (const page of context.pages()) {
    if (page === keeper) continue;
    const { origin } = new URL(page.url());
    await page.close();
    // A later game may get the same port.
    await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
  }
  return keeper.evaluate(() => true);
}
