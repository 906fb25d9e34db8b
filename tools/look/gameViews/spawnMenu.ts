// The spawn menu, the gravity tool's settings, and a sheet of every thumbnail.
import type { Game } from '#testing/browser/openGame.ts';
import { gameView } from '../gameView.ts';
import { screenViewsWithTouch } from '../screenView.ts';

/** Runs in the page: whether every tile in view has its picture, or has failed. */
function arePicturesDrawn(): boolean {
  // Without a grid both edges fall to 0, so an image then counts as in view only if it straddles
  // the top of the window.
  const { top = 0, bottom = 0 } = document.querySelector('.content-grid')?.getBoundingClientRect() ?? {};
  return [...document.querySelectorAll<HTMLImageElement>('.thumbnail > img')].every((image) => {
    const box = image.getBoundingClientRect();
    // A tile still showing an inline SVG is waiting for its picture, unless its alt text ends by
    // saying that there is none.
    const isSettled = !image.src.startsWith('data:image/svg') || image.alt.endsWith('unavailable)');
    // Tiles scrolled out of the grid are not waited for. The grid can reach below the window, so
    // the nearer of the two lower edges counts.
    return isSettled || box.bottom <= top || box.top >= Math.min(bottom, innerHeight);
  });
}

/**
 * The function is sent to the page as source, so it may use nothing from this module. Five minutes
 * are allowed.
 */
const awaitPictures = ({ page }: Game) =>
  page.waitForFunction(arePicturesDrawn, undefined, { timeout: 300_000 });

/**
 * Sets the tool before the menu opens and returns once the tiles in view are settled, so a caller
 * can capture right away.
 */
async function open(game: Game, tool = 'spawn'): Promise<void> {
  await game.evaluate(({ world }, tool) => world.command('free.mode', tool), tool);
  await game.hold('Tab');
  await awaitPictures(game);
}

export default [
  ...screenViewsWithTouch(
    {
      async 'spawn-menu'(game) {
        await game.play();
        await open(game);
      },
      async 'spawn-gravity'(game) {
        await game.play();
        await game.evaluate(({ world, player }) => {
          player.pitch = -0.4;
          world.command('free.place');
          // Twelve steps of 1/60 s give the world 0.2 s to act on the placement before the menu
          // covers it.
          for (let step = 0; step < 12; step++) world.simulate(1 / 60);
        });
        await open(game, 'manipulate');
        await game.page.selectOption('[name="action"]', 'hinge');
      },
    },
    { mode: 'sandbox' },
  ),
  gameView('spawn-thumbnails', { mode: 'sandbox', size: [2000, 2200], columns: 2 }, async (game, capture) => {
    await open(game);
    await game.page.locator('#spawn-menu > .panel').evaluate(({ style }) => {
      style.width = style.height = '100%';
      // The blur takes seconds per frame in software.
      style.backdropFilter = 'none';
    });
    const grid = game.page.locator('.content-grid');
    for (let page = 1, hasMore = true; hasMore; page++) {
      // Two animation frames let the page lay out and paint the new scroll position before its
      // pictures are checked.
      await game.page.evaluate(
        () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))),
      );
      await awaitPictures(game);
      await capture(`Page ${page}`);
      // The browser clamps scrollTop, so reading it back tells whether the grid moved. With 5000
      // px of content and 2000 px in view it stands at 0, 2000 and 3000, then stays put: three
      // pages, the last overlapping the second.
      hasMore = await grid.evaluate((element) => {
        const before = element.scrollTop;
        element.scrollTop += element.clientHeight;
        return element.scrollTop > before;
      });
    }
  }),
];
