// The scripts in docs/hud.md and docs/logic.md. The headless and network tests run the others.
import { expect, test } from 'vitest';
import { documentedScripts } from '../moddingGuide.ts';
import { addonPackage, modePackage } from '../testContent.ts';
import { openGame } from './openGame.ts';

test('the documented HUD counts, and the documented block is installed', async () => {
  const [hud = '', ...otherHuds] = documentedScripts('hud.md');
  const [block = '', ...otherBlocks] = documentedScripts('logic.md');
  expect([...otherHuds, ...otherBlocks]).toEqual([]);
  const addon = `export default {
    id: 'dice',
    version: '1.0.0',
    provides: { logicBlocks: ['dice.roll'] },
    install(api) {
      ${block}
    },
  };`;
  const files = { ...modePackage('timer', hud), ...addonPackage('dice', addon, { type: 'addon' }) };
  const game = await openGame({ files, mode: 'timer' });
  await game.play();
  await game.step(2.1);
  await game.page.getByText(/^Time\s*2$/i).waitFor();
  expect(await game.evaluate(({ world }) => world.packages.issues)).toEqual([]);
});
