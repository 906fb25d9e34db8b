// The HUD and the block in docs/content.md, and what docs/packages.md imports. Node tests run the other examples.
import { expect, test } from 'vitest';
import { documentedScripts, guideFiles } from '../moddingGuide.ts';
import { ARENA } from '../network/arenaMode.ts';
import { joinFromMenu } from '../network/joinFromMenu.ts';
import { startServerProcess } from '../network/serverProcess.ts';
import { addonPackage } from '../testContent.ts';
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

test('a player joins a server whose addon imports what saves files as documented', async () => {
  const imports = documentedScripts('packages.md').find((script) => script.includes('node:')) ?? '';
  const diary = `${imports}
    export default {
      id: 'diary', version: '1.0.0',
      install() { console.log('The diary has a ' + typeof fs?.writeFileSync); }
    };`;
  const content = { ...ARENA, files: { ...ARENA.files, ...addonPackage('diary', diary) } };
  const [server, { page }] = await Promise.all([
    startServerProcess(content),
    openGame({ ...content, realTime: true, size: [900, 600] }),
  ]);
  expect(server.output()).toContain('The diary has a function');
  await joinFromMenu(page, server.address, 'Ann');
  await page.waitForFunction(() => globalThis.__qv?.world.remote && __qv.world.player?.name === 'Ann');
  expect(await page.evaluate(() => __qv.world.packages.packages.has('diary'))).toBe(true);
});
