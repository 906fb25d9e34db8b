import { expect, test } from 'vitest';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { exported } from '#testing/logicProjects.ts';
import { startServerProcess } from '#testing/network/serverProcess.ts';

test("an exported mode shows its HUD's live values in the window", async () => {
  const project = logicExample('scoring');
  const game = await openGame({ files: exported(project), mode: project.id, size: [960, 540] });
  await game.play();
  await game.evaluate(({ spawn, player }) => void spawn(0, -5).damage(1000, undefined, player));
  await game.step(0.5);
  expect(await game.page.locator('body').innerText()).toMatch(/Red 1\s+Blue 0/i);
  await game.screenshot('logic-hud');
});

test('and in a window that is joined to a server', { timeout: 120_000 }, async () => {
  const project = logicExample('scoring');
  const content = { files: exported(project), mode: project.id };
  const server = await startServerProcess(content);
  // The window's own round is another mode's, so the HUD can only come from the server.
  const { page } = await openGame({ ...content, mode: 'empty', realTime: true, size: [960, 540] });
  await page.evaluate((address) => __qv.joinServer({ address }), server.address);
  await expect.poll(() => page.locator('body').innerText(), { timeout: 30_000 }).toMatch(/Red 0\s+Blue 0/i);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});
