// How soon the main menu responds after the city is built, and whether it stays responsive while shaders compile.
import { build } from '../../tools/build.mjs';
import { openGame } from '../browser/openGame.ts';
import { report } from './measure.ts';

interface Times {
  worldCreated: number;
  firstClick: number;
  warmedUp: number;
  longestTask: number;
}

/** Runs in the page. */
function instrument(): void {
  const times: Times = { worldCreated: 0, firstClick: 0, warmedUp: 0, longestTask: 0 };
  Object.assign(globalThis, { times });
  const button = (text: string) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === text);
  const poll = setInterval(() => {
    button('Play')?.click();
    if (!button('Start Game')) return;
    clearInterval(poll);
    times.firstClick = performance.now();
    times.worldCreated = performance.getEntriesByName('world-created')[0]?.startTime ?? 0;
    void __qv.game.warmUp.then(() => {
      times.warmedUp = performance.now();
    });
  }, 10);
  new PerformanceObserver((list) => {
    for (const { startTime, duration } of list.getEntries()) {
      const isWarmingUp =
        times.firstClick > 0 &&
        startTime > times.firstClick &&
        !(times.warmedUp > 0 && startTime > times.warmedUp);
      if (isWarmingUp) times.longestTask = Math.max(times.longestTask, duration);
    }
  }).observe({ type: 'longtask' });
}

await build();
const game = await openGame({ map: 'city', mode: 'war', draw: true, beforeLoad: instrument });
try {
  const { worldCreated, firstClick, warmedUp, longestTask } = await game.page.evaluate<Times>('times');
  report('page load to the first click in the menu', firstClick, 'ms');
  report('  of that, after the world was created', firstClick - worldCreated, 'ms', 1000);
  report('shader warm-up behind the menu, in software', warmedUp - firstClick, 'ms');
  report('  its longest task', longestTask, 'ms');
} finally {
  await game.close();
}
