// A hundred changes between the menu, a round and a server, in one page.
import type { Page } from 'playwright-core';
import { openGame } from '../browser/openGame.ts';
import { spawnServer } from '../network/spawnServer.ts';
import { type Counts, Growth } from './growth.ts';

const WAR = { map: 'city', mode: 'war', settings: { soldiers: 6, civilians: 12 } };
/**
 * Into the round, back to the menu, onto the server and back again.
 */
const CHANGES_A_VISIT = 4;

/**
 * One page and one server last for the whole run. Every visit begins and ends in the menu, so the
 * samples compare the page in the same state, and what a visit leaves behind shows up as growth.
 */
export async function soakSessions(changes: number): Promise<void> {
  const server = await spawnServer(WAR, { settings: WAR.settings });
  const game = await openGame({ ...WAR, realTime: true });
  const growth = new Growth();
  // 100 changes make 25 visits. A remainder is dropped: 10 changes make 2 visits, and fewer than 4
  // make none.
  for (let change = CHANGES_A_VISIT; change <= changes; change += CHANGES_A_VISIT) {
    await visitRoundAndServer(game.page, server.address);
    growth.add(`${change} changes`, await pageCounts(game.page));
  }
  await game.close();
  await server.close();
  const same = { textures: 1, programs: 1, nodes: 1, listeners: 1, bodies: 1, sceneNodes: 1 };
  // Shared geometries are made when they are first shown, so one may come late. One for each visit would exceed this.
  const problems = growth.problems({ ...same, geometries: 1.01, megabytes: 1.05 });
  if (problems.length > 0) throw new Error(problems.join('\n'));
}

/** Menu, round, menu, server, menu. */
async function visitRoundAndServer(page: Page, address: string): Promise<void> {
  // Waits for the clock of the world, not the real one, so a slow machine still plays the full
  // time, within two minutes.
  const playFor = (seconds: number) =>
    page.waitForFunction((end) => __qv.world.playing && __qv.world.time > end, seconds, { timeout: 120_000 });
  await page.evaluate((settings) => __qv.start({ mode: 'war', settings }), WAR.settings);
  await playFor(2);
  await page.evaluate(() => __qv.backToMenu());
  await page.evaluate((address) => __qv.joinServer({ address, name: 'Soak', mode: 'war' }), address);
  await page.waitForFunction(() => __qv.world.remote?.prediction.active, undefined, { timeout: 120_000 });
  await page.waitForTimeout(1000);
  await page.evaluate(() => __qv.leaveServer());
  // Both conditions matter: a remote world that still exists would be counted in the next sample.
  await page.waitForFunction(() => __qv.world.state === 'menu' && !__qv.world.remote);
}

/** What the page holds after a collection. */
async function pageCounts(page: Page): Promise<Counts> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  // A second collection can free what the first one only made unreachable.
  await session.send('HeapProfiler.collectGarbage');
  // `usedSize` leaves out the contents of array buffers, such as typed arrays of geometry, so they
  // are added below.
  const { usedSize, backingStorageSize = 0 } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();
  const world = await page.evaluate(() => {
    const { memory, programs } = __qv.stage.renderer.info;
    // `traverse` also visits the scene itself, so an empty scene counts as 1.
    let sceneNodes = 0;
    __qv.stage.scene.traverse(() => sceneNodes++);
    return {
      geometries: memory.geometries,
      textures: memory.textures,
      programs: programs?.length ?? 0,
      sceneNodes,
      bodies: __qv.world.physics?.rw.bodies.len() ?? 0,
    };
  });
  const megabytes = (usedSize + backingStorageSize) / 2 ** 20;
  return { megabytes, nodes, listeners: jsEventListeners, ...world };
}
