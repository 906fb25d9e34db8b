import { expect, test } from 'vitest';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { exported } from '#testing/logicProjects.ts';

test("an exported mode shows its HUD's live values in the window", async () => {
  const project = logicExample('scoring');
  const game = await openGame({ files: exported(project), mode: project.id, size: [960, 540] });
  await game.play();
  await game.evaluate(({ spawn, player }) => void spawn(0, -5).damage(1000, undefined, player));
  await game.step(0.5);
  expect(await game.page.locator('body').innerText()).toMatch(/Red 1\s+Blue 0/i);
  await game.screenshot('logic-hud');
});
