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

/** Runs in the page. The world is created when its last progress text has been replaced by the menu. */
function instrument(): void {
  const times: Times = { worldCreated: 0, firstClick: 0, warmedUp: 0, longestTask: 0 };
  Object.assign(globalThis, { times });
  const button = (text: string) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === text);
  new MutationObserver(() => {
    // Physics starts last; counting it errs on the slow side.
    if (document.getElementById('loading')?.textContent === 'Starting physics...') {
      times.worldCreated ||= performance.now();
    }
  }).observe(document, { childList: true, subtree: true });
  const poll = setInterval(() => {
    button('Play')?.click();
    if (!button('Start Game')) return;
    clearInterval(poll);
    times.firstClick = performance.now();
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
  report('  of that, from the start of physics', firstClick - worldCreated, 'ms', 1000);
  report('shader warm-up behind the menu, in software', warmedUp - firstClick, 'ms');
  report('  its longest task', longestTask, 'ms');
} finally {
  await game.close();
}
