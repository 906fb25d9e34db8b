import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openGame } from './openGame.ts';

const FAILURES: Readonly<Record<string, (page: Page) => Promise<unknown>>> = {
  crashes: (page) => Promise.all([page.waitForEvent('crash'), page.goto('chrome://crash').catch(() => {})]),
  hangs: (page) => page.evaluate('void setTimeout(() => { for (;;); })'),
};

test.for(Object.entries(FAILURES))('after a game that %s, the next one is played', async ([, fail]) => {
  const failed = await openGame();
  await fail(failed.page);
  await failed.close();
  const game = await openGame();
  await game.play();
  await game.step();
  expect(await game.evaluate(({ world }) => world.playing)).toBe(true);
});
