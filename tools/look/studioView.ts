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

declare global {
  var __drawsFrames: boolean | undefined;
}

/** Runs in the page. Skips the draw calls to the screen's own canvas, which take seconds in software. */
function holdFrames(): void {
  const gl = WebGL2RenderingContext.prototype;
  for (const name of [
    'drawArrays',
    'drawElements',
    'drawArraysInstanced',
    'drawElementsInstanced',
    'clear',
  ] as const) {
    const draw = gl[name] as (...values: unknown[]) => void;
    gl[name] = function (this: WebGL2RenderingContext, ...values: unknown[]) {
      const isScreen = (this.canvas as HTMLElement).isConnected;
      // What is drawn once into a texture, such as the sky's light, has to be kept.
      // The passes of a frame have the screen's aspect ratio, and shadow maps are larger.
      const [, , width, height] = this.getParameter(this.VIEWPORT);
      const isFramePass = Math.abs(width / height - this.canvas.width / this.canvas.height) < 0.02;
      const isBake = this.getParameter(this.FRAMEBUFFER_BINDING) !== null && width < 1024 && !isFramePass;
      if (globalThis.__drawsFrames || !isScreen || isBake) draw.apply(this, values);
    };
  }
}

/** Runs in the page. Draws one frame and ends the frame loop, so that it doesn't compete with the screenshot. */
async function drawLastFrames(): Promise<void> {
  await new Promise(requestAnimationFrame);
  globalThis.__drawsFrames = true;
  window.requestAnimationFrame = () => 0;
}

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
        const studio = await openStudioShell({ draw: true, size, beforeLoad: holdFrames, ...options });
        const { page } = studio;
        try {
          page.setDefaultTimeout(TIMEOUT_MS);
          await page.emulateMedia({ colorScheme: index === 0 ? 'light' : 'dark' });
          await page.locator('.studio-header').waitFor();
          await arrange(studio);
          await page.evaluate(drawLastFrames);
          await page.screenshot({ path: join(SCREENSHOT_FOLDER, `${name}.png`) });
        } finally {
          await studio.close();
        }
      }
      return { name, render };
    }),
  );
