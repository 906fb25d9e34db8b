// The screens that show before a game exists: the loading card and the content recovery panel.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { SCREENSHOT_FOLDER } from '#testing/browser/openGame.ts';
import { servePages } from '#testing/browser/servedPages.ts';
import { installContent } from '#testing/testContent.ts';
import type { GameView } from '../gameView.ts';
import { WINDOW_SIZES } from '../screenView.ts';

/**
 * Each function gets a fresh page and must resolve only when its screen is showing, because the
 * screenshot follows at once.
 */
const SCREENS: Readonly<Record<string, (page: Page, address: string) => Promise<unknown>>> = {
  async 'screen-loading'(page, address) {
    // The catalogue never arrives.
    await page.route('**/content-catalog.json', () => {});
    // The route has to be in place before this navigation, or the request could be answered and
    // the loading card would pass.
    await page.goto(address);
  },
  async 'screen-recovery'(page, address) {
    await page.goto(address);
    await page.getByRole('alert').waitFor();
  },
  async 'screen-recovery-settings'(page, address) {
    await page.goto(address);
    await page.getByRole('button', { name: 'Settings' }).click();
  },
};

/**
 * One view for each pair of screen and window size. The name holds only the width, so two sizes of
 * equal width would write to the same picture.
 */
export default Object.entries(SCREENS).flatMap(([screen, open]) =>
  WINDOW_SIZES.map(([width, height]): GameView => {
    const name = `${screen}-${width}`;
    return {
      name,
      async render() {
        // The manifest stops in the middle of its JSON and cannot be parsed. With the game modes
        // deleted as well, this is the broken content that the screens start from.
        const content = installContent({ files: { 'addons/torn/manifest.json': '{"id":' } });
        rmSync(join(content.folder, 'gamemodes'), { recursive: true });
        const server = await servePages(content.roots);
        try {
          const page = await server.browser.newPage({ viewport: { width, height }, colorScheme: 'dark' });
          await open(page, server.address);
          await page.screenshot({ path: join(SCREENSHOT_FOLDER, `${name}.png`) });
        } finally {
          // Runs even when a screen never appears. The server goes first, since it serves from the
          // folders that are removed next.
          await server.close();
          content.remove();
        }
      },
    };
  }),
);
