// The HUD and the block in docs/content.md. Node tests run the other examples.
import { expect, test } from 'vitest';
import { guideFiles } from '../moddingGuide.ts';
import { openGame } from './openGame.ts';

test('the documented HUD counts, and the documented block is installed', async () => {
  const files = {
    ...guideFiles('gamemodes/timer', 'content.md'),
    ...guideFiles('addons/dice', 'content.md'),
  };
  const game = await openGame({ files, mode: 'timer' });
  await game.play();
  await game.step(2.1);
  await game.page.getByText(/^Time\s*2$/i).waitFor();
  expect(await game.evaluate(({ world }) => world.packages.issues)).toEqual([]);
});
