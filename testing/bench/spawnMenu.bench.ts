// How fast the spawn menu opens with 2,000 more entries, and what its thumbnails cost a frame.
import { setTimeout as wait } from 'node:timers/promises';
import { build } from '../../tools/build.mjs';
import { openGame } from '../browser/openGame.ts';
import { addonPackage } from '../testContent.ts';
import { report, summary } from './measure.ts';

const MANY_PROPS = `const props = Array.from({ length: 2000 }, (_, n) => 'block' + n);
export default {
  id: 'many', version: '1.0.0', provides: { props },
  install(api) {
    props.forEach((id, n) => api.content.props.add(id, { size: [1, 1 + (n % 5), 1], mass: 1, color: n * 8000 }));
  },
};`;

/** With or without the menu, the page's background threads are busy when play begins, which delays frames. */
const SETTLING_MS = 3000;

/** Runs in the page. Returns the milliseconds from the key press to the laid-out tiles. */
async function timeOpening(): Promise<number> {
  const press = () =>
    ['keydown', 'keyup'].map((type) => dispatchEvent(new KeyboardEvent(type, { code: 'Tab' })));
  if (document.querySelector('#spawn-menu:not([hidden])')) press();
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  press();
  // The view updates in microtasks. Waiting for a task would add a frame of software rendering.
  for (let n = 0; n < 10; n++) await Promise.resolve();
  if (!document.querySelector<HTMLElement>('[data-entry]')?.offsetHeight) throw new Error('No tile is shown');
  return performance.now() - start;
}

/** Runs in the page. Scrolls to a row, and returns the frame times until its pictures are drawn, or for `idleFrames`. */
async function timeFrames({ row, idleFrames }: { row: number; idleFrames: number }): Promise<number[]> {
  const grid = document.querySelector('.content-grid');
  if (!grid) throw new Error('The menu is not open');
  grid.scrollTop = row * 188;
  const isWaiting = (image: HTMLImageElement): boolean => {
    const [{ top, bottom }, view] = [image.getBoundingClientRect(), grid.getBoundingClientRect()];
    return image.src.startsWith('data:image/svg') && bottom > view.top && top < view.bottom;
  };
  const times: number[] = [];
  let last = await new Promise(requestAnimationFrame);
  while (times.length < idleFrames || [...grid.querySelectorAll('img')].some(isWaiting)) {
    const now = await new Promise(requestAnimationFrame);
    times.push(now - last);
    last = now;
  }
  return times;
}

await build();
const files = addonPackage('many', MANY_PROPS);
const game = await openGame({ mode: 'sandbox', files, size: [1280, 720], draw: true, realTime: true });
try {
  const { page } = game;
  await game.play();
  await wait(SETTLING_MS);
  report('the first opening, with 2,000 more entries', await page.evaluate(timeOpening), 'ms', 100);
  const first = summary(await page.evaluate(timeFrames, { row: 0, idleFrames: 1 }));
  const again: number[] = [];
  for (let n = 0; n < 5; n++) again.push(await page.evaluate(timeOpening));
  report('a later opening', summary(again).median, 'ms', 100);

  const idle = summary(await page.evaluate(timeFrames, { row: 0, idleFrames: 30 }));
  const usual = idle.median;
  const filling: number[] = [];
  for (const row of [2, 4, 100, 200])
    filling.push(...(await page.evaluate(timeFrames, { row, idleFrames: 1 })));
  report('the usual frame, in software', usual, 'ms');
  report('  the longest without pictures to draw, which is noise', idle.max / usual, '×');
  report('  the longest while the first pictures are drawn', first.max / usual, '×', 2);
  report('  the longest while later pictures are drawn', summary(filling).max / usual, '×', 2);
} finally {
  await game.close();
}
