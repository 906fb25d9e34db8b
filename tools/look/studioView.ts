import { join } from 'node:path';
import { SCREENSHOT_FOLDER } from '#testing/browser/openGame.ts';
import {
  openStudioShell,
  type StudioShell,
  type StudioShellOptions,
} from '#testing/browser/openStudioShell.ts';
import type { GameView } from './gameView.ts';
import { WINDOW_SIZES } from './screenView.ts';

const TIMEOUT_MS = 300_000;

/**
 * Views of one Studio workspace, saved as `look/<view>-<width>.png`: dark in the large window, light in the small one.
 * The page's frame is up when `arrange` is called.
 */
export const studioViews = (
  options: StudioShellOptions,
  views: Readonly<Record<string, (studio: StudioShell) => Promise<unknown>>>,
): GameView[] =>
  Object.entries(views).flatMap(([view, arrange]) =>
    WINDOW_SIZES.map((size, index) => {
      const name = `${view}-${size[0]}`;
      async function render(): Promise<void> {
        const studio = await openStudioShell({ draw: true, size, ...options });
        const { page } = studio;
        try {
          page.setDefaultTimeout(TIMEOUT_MS);
          await page.emulateMedia({ colorScheme: index === 0 ? 'light' : 'dark' });
          await page.locator('.studio-header').waitFor();
          await arrange(studio);
          // Two frames show the change; then the loop ends, so that it doesn't compete with the screenshot.
          await page.evaluate(async () => {
            for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
            window.requestAnimationFrame = () => 0;
          });
          await page.screenshot({ path: join(SCREENSHOT_FOLDER, `${name}.png`) });
        } finally {
          await studio.close();
        }
      }
      return { name, render };
    }),
  );
