// A whole round in the built game page.
import { expect, test } from 'vitest';
import { seriousViolations } from '#testing/browser/accessibility.ts';
import { isRoundEndDismissible } from '#testing/browser/gamePage.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { modePackage } from '#testing/testContent.ts';

test('a bundled mode is played to its end, and then again', async () => {
  const game = await openGame({ mode: 'war' });
  const { page } = game;
  // As text, because the test runner would rewrite the import.
  const sharesClasses = await page.evaluate(`import('/js/sdk/modes.js').then(({ GameMode, V }) => {
    const { modeId, mode, player } = __qv.world;
    return [modeId, mode instanceof GameMode, player.pos instanceof V];
  })`);
  expect(sharesClasses).toEqual(['war', true, true]);

  await game.play();
  await page.keyboard.press('Escape');
  await game.step();
  await page.getByRole('button', { name: 'Change side or class' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Gunner' }).click();
  const win = async () => {
    await game.evaluate(({ world, player }) =>
      world.endMatch('over', { id: player.team, label: 'Your side' }),
    );
    await game.step(5);
    expect(await page.textContent('#endTitle')).toBe('Victory');
  };
  await game.evaluate(({ world }) => {
    const { onEnd } = world;
    world.onEnd = (...decision) => {
      onEnd(...decision);
      // A click that was meant as a shot.
      document.getElementById('againBtn')?.click();
    };
  });
  await win();
  expect(await page.innerText('#endText')).toMatch(
    /^North \d+ : \d+ South\n0 kills · 0 deaths · 0 captures$/,
  );
  expect(await seriousViolations(page)).toEqual([]);
  await page.waitForFunction(isRoundEndDismissible);
  await page.getByRole('button', { name: 'Play again' }).click();
  expect(await game.evaluate(({ world }) => [world.state, world.result])).toEqual(['play', null]);
  expect(await game.evaluate(({ player }) => player.item.id)).toBe('lmg');

  await win();
  await page.waitForFunction(isRoundEndDismissible);
  await page.keyboard.press('KeyR');
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  expect(await page.getByRole('button', { name: 'Resume session' }).isVisible()).toBe(false);
  await page.getByRole('button', { name: 'Start Game' }).click();
  await page.waitForFunction(() => __qv.input.locked);
  const again = await game.evaluate(({ world, player }) => [
    world.state,
    world.result,
    world.participants.length,
    player.alive,
  ]);
  expect(again).toEqual(['play', null, 1, true]);
});

test('what a mode says as the round begins is in the chat, without the lines of the last session', async () => {
  const files = modePackage(
    'greeter',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static rounds = 0;
      setup() {
        const { chat } = this.game;
        chat.audiences.define('system', ({ kind }) => kind === 'system');
        const channel = chat.channels.define('news', { label: 'News', send: 'system' });
        chat.send({ channel, text: 'Round ' + ++this.constructor.rounds });
      }
      dispose() { this.game.chat.send({ text: 'Goodbye' }); }
    }`,
  );
  const { page } = await openGame({ mode: 'greeter', files });
  const linesOfNewSession = () =>
    page.evaluate(() => {
      __qv.start({ mode: 'greeter' });
      return __qv.communication.messages.map(({ text }) => text);
    });
  expect([await linesOfNewSession(), await linesOfNewSession()]).toEqual([['Round 2'], ['Round 3']]);
  expect(await page.textContent('.chat-passive .chat-row')).toBe('News System: Round 3');
});
