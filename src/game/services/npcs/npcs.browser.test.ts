import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';
import { modePackage } from '#testing/testContent.ts';

test("the window installs the base addons, and a mode's bear attacks a civilian", async () => {
  const files = modePackage(
    'zoo',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      setup() {
        this.civilian = this.game.npc.spawn({ at: { x: 55, y: 0, z: 50 } });
        this.game.npc.spawn({ role: 'bear', at: { x: 55, y: 0, z: 54 } });
      }
      onDeath() { this.killed = true; }
      status() { return { attacked: Boolean(this.killed || this.civilian.lastAttacker) }; }
    }`,
  );
  const game = await openGame({ mode: 'zoo', files });
  await game.play();
  await game.step(10);
  expect(await game.evaluate(({ world }) => world.status().attacked)).toBe(true);

  await game.page.keyboard.press('F4');
  await game.step();
  expect(await game.page.innerText('#npcInspector')).toMatch(/^F4 · NPC inspector\n.* · (bear|civilian)\n/);
});
