import { expect, test } from 'vitest';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { logicExample } from '#content/projects/logic/logicExample.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { exported, projectOf } from '#testing/logicProjects.ts';
import { startServerProcess } from '#testing/network/serverProcess.ts';

/** An addon that greets everyone. */
function greeter(id: string) {
  const { block } = blockBuilders();
  const greeting = block('announce', { MESSAGE: `Hello from ${id}`, AUDIENCE: block('all_players') });
  return exported(projectOf([[block('player_spawn'), greeting]], { id }));
}

test("an exported mode shows its HUD's live values in the window, and addons their notices", async () => {
  const project = logicExample('scoring');
  const files = { ...exported(project), ...greeter('first'), ...greeter('second') };
  const game = await openGame({ files, mode: project.id, size: [960, 540] });
  await game.play();
  await game.step();
  const [first, second] = await Promise.all(
    ['first', 'second'].map((id) => game.page.getByText(`Hello from ${id}`).boundingBox()),
  );
  expect((first?.y ?? 0) + (first?.height ?? 0)).toBeLessThanOrEqual(second?.y ?? 0);
  await game.evaluate(({ spawn, player }) => void spawn(0, -5).damage(1000, undefined, player));
  await game.step(0.5);
  expect(await game.page.locator('body').innerText()).toMatch(/Red 1\s+Blue 0/i);
  await game.screenshot('logic-hud');
});

test('and in a window that is joined to a server', async () => {
  const project = logicExample('scoring');
  const content = { files: exported(project), mode: project.id };
  const server = await startServerProcess(content);
  // The window's own round is another mode's, so the HUD can only come from the server.
  const { page } = await openGame({ ...content, mode: 'empty', realTime: true, size: [960, 540] });
  await page.evaluate((address) => __qv.joinServer({ address }), server.address);
  await expect.poll(() => page.locator('body').innerText()).toMatch(/Red 0\s+Blue 0/i);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});
