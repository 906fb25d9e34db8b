// The sandbox mode in a real window: from the Play page, and on the real server process.
import { expect, onTestFinished, test } from 'vitest';
import { isMouseCaptured } from '../browser/gamePage.ts';
import { openGame } from '../browser/openGame.ts';
import { joinFromMenu } from './joinFromMenu.ts';
import { startServerProcess } from './serverProcess.ts';
import { openTcpProxy } from './tcpProxy.ts';

test('the spawn menu works in a game started from its tile, and then on a server, through a lost connection and reloads', async () => {
  const server = await startServerProcess({ mode: 'sandbox' });
  const proxy = await openTcpProxy(server.address);
  onTestFinished(proxy.close);
  const { page } = await openGame({ realTime: true, size: [1000, 600] });
  const until = (condition: () => unknown) => page.waitForFunction(condition, undefined, { polling: 50 });
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).press('Enter');
  const says = (text: string) =>
    expect.poll(() => page.locator('#spawn-menu [role="status"]').innerText()).toContain(text);

  async function spawnBarrel(): Promise<void> {
    await until(isMouseCaptured);
    await page.evaluate(() => void Object.assign(__qv.world.player ?? {}, { pitch: -0.3 }));
    await page.keyboard.press('Tab');
    await page.getByRole('searchbox').fill('barrel');
    await page.locator('[data-entry="prop:barrel"]').press('Enter');
    await until(isMouseCaptured);
    await page.keyboard.press('Tab');
    await page.locator('[data-entry="prop:barrel"][aria-pressed="true"]').waitFor();
    await press('Place selected at crosshair');
    await says('1/200 spawns');
    await press('Clean up my spawns');
    await press('Remove all my spawns (1)');
    await says('Removed 1 of your spawns');
    await page.keyboard.press('Tab');
  }

  /** Without moving the mouse, which would turn the view. */
  async function click(): Promise<void> {
    await page.mouse.down();
    await page.mouse.up();
  }

  async function captureMouse(): Promise<void> {
    await until(() => __qv.world.remote?.prediction.active);
    // With the mouse still captured, a click would place a crate.
    if (!(await page.evaluate(() => __qv.input.locked))) await page.mouse.click(500, 300);
    await until(isMouseCaptured);
  }

  await press('Play');
  await press(/^Free Mode/);
  await page.getByRole('button', { name: 'Start Game' }).click();
  await spawnBarrel();

  await page.evaluate((request) => __qv.joinServer(request), { address: proxy.address, name: 'Ann' });
  await captureMouse();
  await spawnBarrel();

  await page.keyboard.press('Tab');
  await page.getByRole('searchbox').fill('wall');
  await page.locator('[data-entry="object:fixtures.wall"]').press('Enter');
  await until(isMouseCaptured);
  await click();
  await until(() => __qv.world.objects.replicas.size === 1);
  proxy.cut();
  await page.getByText('Disconnected: The connection to the server was lost').waitFor();
  await joinFromMenu(page, proxy.address, 'Ann');
  await captureMouse();
  await page.reload();
  await joinFromMenu(page, proxy.address, 'Ann');
  await captureMouse();
  // As after a crash of the computer.
  await page.evaluate(() => sessionStorage.clear());
  await page.reload();
  await joinFromMenu(page, proxy.address, 'Ann');
  await captureMouse();
  // The window then says to reload it.
  await page.evaluate(() => __qv.stage.renderer.forceContextLoss());
  await page.reload();
  await joinFromMenu(page, proxy.address, 'Ann');
  await captureMouse();
  await page.keyboard.press('KeyX');
  await page.evaluate(() => {
    const { player, objects } = __qv.world;
    const [wall] = objects.replicas.values();
    if (player && wall) player.faceToward(player.pos.clone().setX(wall.position[0]).setZ(wall.position[2]));
  });
  await click();
  await page.getByText('Move preview').waitFor();
  await page.keyboard.press('KeyX');
  await until(() => __qv.world.status()?.creatorMode === 'spawn');

  // The menu opens before the server has switched the tool.
  await until(isMouseCaptured);
  await page.keyboard.press('KeyX');
  await page.keyboard.press('Tab');
  await page.getByRole('dialog', { name: 'Gravity tool' }).waitFor();
  await press('Place Light preset');
  await page.getByRole('region', { name: 'Tool gun' }).getByRole('heading', { name: 'Lamp' }).waitFor();

  await page.keyboard.press('Tab');
  await page.getByRole('dialog', { name: 'Spawn menu' }).waitFor();
  expect(await server.stop()).toBe(0);
  await page.getByText('Disconnected: The server is shutting down').waitFor();
  expect(await page.locator('#spawn-menu:visible').count()).toBe(0);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});
