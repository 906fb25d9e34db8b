// The screens that open over a running game.
import type { Game } from '#testing/browser/openGame.ts';
import { screenViewsWithTouch } from '../screenView.ts';

async function pause(game: Game, tab: string): Promise<void> {
  await game.play();
  await game.page.keyboard.press('Escape');
  await game.page.getByRole('tab', { name: tab }).click();
}

async function chat(game: Game): Promise<void> {
  await game.play();
  await game.page.evaluate(() => {
    const messages = [
      ['system', 'Server', 'The round has begun.'],
      [
        'participant',
        'Ada',
        'Two of them are behind the bakery, and one is on the roof of the tower by the harbour.',
      ],
      ['participant', 'Ben', 'On my way.'],
    ];
    for (const [kind, name, text] of messages)
      __qv.chat.message({ message: { sender: { kind, name }, text } });
  });
}

export default screenViewsWithTouch(
  {
    'screen-pause': (game) => pause(game, 'Game'),
    'screen-pause-settings': (game) => pause(game, 'Settings'),
    'screen-pause-server': (game) => pause(game, 'This server'),
    async 'screen-chat'(game) {
      await chat(game);
      await game.page.keyboard.press('Enter');
      await game.page.getByLabel('Chat message').fill('/help');
      await game.page.keyboard.press('Enter');
    },
    // The chat preview, the performance overlay, a banner and the entry prompt.
    async 'screen-overlays'(game) {
      await game.page.emulateMedia({ reducedMotion: 'reduce' });
      await game.page.evaluate(() => {
        __qv.chat.options.now = () => 0;
      });
      await chat(game);
      await game.page.keyboard.press('F3');
      await game.evaluate(({ input, game }) => {
        game.banner.show('Baker is fighting back', 600_000);
        input.entryNeeded = true;
      });
      await game.step();
    },
    async 'screen-console'(game) {
      await game.play();
      await game.page.keyboard.press('Backquote');
      for (const line of ['help give', 'timescale 9', 'netstats']) await game.page.keyboard.type(`${line}\n`);
      await game.page.keyboard.type('p');
    },
    async 'screen-help'(game) {
      await game.play();
      await game.page.keyboard.press('F1');
    },
    async 'screen-death'(game) {
      await game.play();
      await game.evaluate(({ player }) => void player.damage(1000));
      await game.step(1.5);
    },
    async 'screen-round-end'(game) {
      await game.play();
      await game.evaluate(({ world, player }) => world.endMatch('over', { id: player.team, label: 'North' }));
      await game.step(3);
    },
  },
  { mode: 'war' },
);
