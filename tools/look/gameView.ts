// Views that drive the real game page. They run in Node, with the same `Game` as browser tests.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { FreeCamera } from '#testing/browser/gamePage.ts';
import { type Game, type GameOptions, openGame, SCREENSHOT_FOLDER } from '#testing/browser/openGame.ts';

/** Adds a labelled screenshot to the view's contact sheet. */
type Capture = (label: string, camera?: FreeCamera) => Promise<void>;

export interface GameView {
  readonly name: string;
  render(): Promise<void>;
}

/** Opens the game, enters play, runs `script`, and saves its captures as `look/<name>.png`. */
export const gameView = (
  name: string,
  { columns = 2, size = [960, 540], preferences, ...options }: GameOptions & { readonly columns?: number },
  script: (game: Game, capture: Capture) => Promise<void>,
): GameView => ({
  name,
  async render() {
    const game = await openGame({
      ...options,
      size,
      draw: true,
      preferences: { graphicsPreset: 'medium', ...preferences },
    });
    try {
      const cells: Cell[] = [];
      await game.play();
      await script(game, async (label, camera) => {
        cells.push({ label, png: (await game.screenshot(undefined, camera)).toString('base64') });
      });
      const sheet = await contactSheet(game.page, cells, Math.min(columns, cells.length), size);
      writeFileSync(join(SCREENSHOT_FOLDER, `${name}.png`), sheet, 'base64');
    } finally {
      await game.close();
    }
  },
});

interface Cell {
  readonly label: string;
  /** Base64. */
  readonly png: string;
}

/** Returns a PNG in base64. The page only lends its 2D canvas. */
function contactSheet(
  page: Page,
  cells: readonly Cell[],
  columns: number,
  [width, height]: readonly [number, number],
): Promise<string> {
  return page.evaluate(
    async ({ cells, columns, width, height }) => {
      const canvas = document.createElement('canvas');
      canvas.width = columns * width;
      canvas.height = Math.ceil(cells.length / columns) * height;
      const context = canvas.getContext('2d');
      if (!context || cells.length === 0) throw new Error('The view captured nothing');
      context.font = '600 14px sans-serif';
      for (const [index, { label, png }] of cells.entries()) {
        const bytes = Uint8Array.from(atob(png), (char) => char.charCodeAt(0));
        const [x, y] = [(index % columns) * width, Math.floor(index / columns) * height];
        context.drawImage(await createImageBitmap(new Blob([bytes])), x, y);
        context.fillStyle = '#000000a0';
        context.fillRect(x, y, context.measureText(label).width + 16, 24);
        context.fillStyle = '#ffffff';
        context.fillText(label, x + 8, y + 17);
      }
      return canvas.toDataURL('image/png').replace(/^.*,/, '');
    },
    { cells, columns, width, height },
  );
}
