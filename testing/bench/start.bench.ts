// Time from spawning the shell to first contentful paint, against the same browser with an empty page.
import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { browserFlags } from '#desktop/platform/browserProcess.ts';
import { GAME, windowAppearance } from '#desktop/program.ts';
import { build } from '../../tools/build.mjs';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { removeUsedFolder } from '../browser/removeUsedFolder.ts';
import { openScreen } from '../browser/screen.ts';
import { connectTo, removePortFile, startProgram } from '../browser/startProgram.ts';
import { compare, report, summary } from './measure.ts';

/**
 * Counts the measured runs only. The loop goes from 0 to 3 inclusive, so each program starts four
 * times and three of those starts are kept.
 */
const RUNS = 3;
const LIMIT_MS = 2000;

await build();
const folder = mkdtempSync(join(tmpdir(), 'start-bench-'));
try {
  // Gets a folder that no other start uses, so the profile is still missing. The later starts
  // share `game` and `empty`, where they find the profile of the run before.
  const first = await startGame(join(folder, 'new'));
  const [games, empties]: [number[], number[]] = [[], []];
  for (let run = 0; run <= RUNS; run++) {
    // The awaits run one after the other, so the two browsers never compete for the processor.
    const [game, empty] = [await startGame(join(folder, 'game')), await startEmpty(join(folder, 'empty'))];
    // The first run creates the profiles.
    if (run > 0) {
      games.push(game);
      empties.push(empty);
    }
  }
  report('first start ever, to the first frame', first, 'ms', LIMIT_MS);
  report('slowest later start', Math.max(...games), 'ms', LIMIT_MS);
  compare('start to the first frame', summary(games), 'an empty page in the same browser', summary(empties));
} finally {
  await removeUsedFolder(folder);
}

async function startGame(profile: string): Promise<number> {
  const program = await startProgram({ profile });
  try {
    return (await firstFrame(program.page)) - program.startedAt;
  } finally {
    await program.close();
  }
}

async function startEmpty(profile: string): Promise<number> {
  const screen = await openScreen();
  const flags = browserFlags({
    browser: '',
    profile,
    id: GAME.id,
    appearance: windowAppearance(GAME, false, ''),
    offScreen: false,
    hosts: [],
  });
  // The profile is reused from run to run. A port file left by the previous browser would name a
  // port that is already closed.
  removePortFile(profile);
  // Epoch time, the same sum that the page computes for its paint. `performance.now()` alone
  // counts from a different origin in each process, so the difference would mean nothing.
  const startedAt = performance.timeOrigin + performance.now();
  const page = '--app=data:text/html,<p>Empty</p>';
  const browser = spawn(String(findBrowser()), [page, ...flags, '--remote-debugging-port=0'], {
    env: { ...process.env, ...screen.environment },
    stdio: 'ignore',
  });
  // Listens before the kill, so that the exit can't be missed. The next run needs the profile
  // released, and the screen must outlast the browser.
  const ended = new Promise((done) => browser.once('exit', done));
  try {
    const [opened] = (await connectTo(profile, browser)).contexts().flatMap((context) => context.pages());
    if (!opened) throw new Error('The browser shows no page');
    return (await firstFrame(opened)) - startedAt;
  } finally {
    browser.kill();
    await ended;
    screen.close();
  }
}

/** First contentful paint, in ms since the epoch. */
function firstFrame(page: Page): Promise<number> {
  // The script connects after the browser has started, so the paint may already be over.
  // `buffered` still delivers such an entry to the new observer.
  return page.evaluate(
    `new Promise((done) => new PerformanceObserver((list) => {
      const paint = list.getEntriesByName('first-contentful-paint')[0];
      if (paint) done(performance.timeOrigin + paint.startTime);
    }).observe({ type: 'paint', buffered: true }))`,
  );
}
