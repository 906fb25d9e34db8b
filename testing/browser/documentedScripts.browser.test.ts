// The HUD and the block in docs/content.md. Node tests run the other examples.
import { expect, test } from 'vitest';
import { guideFiles } from '../moddingGuide.ts';
import { openGame } from './openGame.ts';

test('a misspelt option of a HUD widget is reported once', async () => {
  const [[path = '', timer = ''] = []] = Object.entries(guideFiles('gamemodes/timer', 'content.md')).filter(
    ([file]) => file.endsWith('.js'),
  );
  const files = {
    ...guideFiles('gamemodes/timer', 'content.md'),
    [path]: timer.replace('label:', 'lable:').replace('{ value:', '{ valeu:'),
  };
  const game = await openGame({ files, mode: 'timer' });
  await game.play();
  await game.step(2.1);
  const logged = (await game.page.consoleMessages()).map((message) => message.text());
  expect(logged.filter((text) => text.includes('unknown field'))).toEqual([
    expect.stringMatching(
      /^ui.counter has an unknown field "lable"; did you mean "label"\? \(at .*timer.js:4/,
    ),
    expect.stringMatching(
      /^ui.counter has an unknown field "valeu"; did you mean "value"\? \(at .*timer.js:7/,
    ),
  ]);
});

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
