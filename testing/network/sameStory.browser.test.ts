// One window plays the same short story on a server and then alone, and has to show the same.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { isMouseCaptured } from '../browser/gamePage.ts';
import { openGame } from '../browser/openGame.ts';
import { type ContentOptions, modePackage } from '../testContent.ts';
import { startServerProcess } from './serverProcess.ts';

const FLAT = resolve(import.meta.dirname, '../packages/maps/flat/flat.js');

const STORY: ContentOptions = {
  mode: 'story',
  files: {
    ...modePackage(
      'story',
      `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
      export default class extends GameMode {
        static label = 'Story';
        static multiplayer = true;
        static Hud = class extends ModeHud { update({ line }) { this.core.setLine(line); } };
        static commands = { die: { run: 'die' }, open: { run: 'open' } };
        admitted = 0;
        setup() {
          const { objects } = this.game;
          this.wall = objects.create('fixtures.wall', { position: [0, 1.5, -3] });
          objects.create('fixtures.door', { position: [0, 1.1, -6] });
        }
        admit({ data }) { data.team = ['red', 'blue'][this.admitted++ % 2]; }
        join(participant) {
          if (participant.alive) return;
          const options = { team: participant.data.team };
          const character = this.spawnParticipant(participant, { x: 0, y: 0, z: 0 }, options);
          character.pos.set(0, 0, 0);
          character.yaw = 0;
          this.game.equipment.give(character, 'rifle');
          this.game.screens.open(participant, 'inventory');
        }
        onDeathContinue(participant) { this.game.players.respawn(participant); }
        die({ character }) { character.damage(1000); }
        open() { this.game.objects.action(this.wall, { type: 'replaceModel', asset: 'construction:wall-door' }); }
        status(viewer) { return { line: 'You are ' + viewer?.team }; }
      }`,
    ),
    'maps/elsewhere/manifest.json': JSON.stringify({
      id: 'elsewhere',
      type: 'map',
      version: '1.0.0',
      label: 'Elsewhere',
      entry: 'elsewhere.js',
    }),
    'maps/elsewhere/elsewhere.js': readFileSync(FLAT, 'utf8')
      .replace("id: 'flat'", "id: 'elsewhere'")
      .replace('./overrides.js', '../flat/overrides.js'),
  },
};

/** Returns what the player has seen. */
async function playStory(page: Page): Promise<unknown[]> {
  const until = (condition: () => unknown) => page.waitForFunction(condition, undefined, { polling: 50 });
  const prompt = page.locator('#prompt');
  const seen: unknown[] = [];
  const closeInventory = async (): Promise<void> => {
    await page.locator('#inventoryYou').waitFor();
    await page.keyboard.press('Escape');
    await page.locator('#inventoryYou').waitFor({ state: 'hidden' });
    if (!(await page.evaluate(isMouseCaptured))) await page.mouse.click(400, 250);
    await until(isMouseCaptured);
  };
  await closeInventory();
  seen.push(await page.locator('#statusLine').innerText());

  await page.evaluate(() => __qv.world.command('die'));
  await page.getByText('Click or tap to continue').waitFor();
  await page.keyboard.press('Enter');
  await closeInventory();
  await prompt.filter({ hasText: 'Search' }).waitFor();
  seen.push(await prompt.innerText());

  await page.keyboard.down('KeyW');
  const blockedAt = await page.waitForFunction(
    (record: { z?: string }) => {
      const z = __qv.world.player?.pos.z.toFixed(1);
      const hasStopped = z === record.z && Number(z) < -1;
      record.z = z;
      return hasStopped && z;
    },
    await page.evaluateHandle(() => ({})),
    { polling: 200 },
  );
  seen.push(await blockedAt.jsonValue());
  await page.evaluate(() => __qv.world.command('open'));
  await prompt.filter({ hasText: 'door' }).waitFor();
  seen.push(await prompt.innerText());
  // The door's model loads on its own.
  await until(() => {
    const [door] = __qv.world.doors.list;
    return door?.group.getObjectByProperty('isMesh', true);
  });
  await page.keyboard.press('KeyF');
  await until(() => (__qv.world.player?.pos.z ?? 0) < -7);
  await page.keyboard.up('KeyW');
  return seen;
}

test('a player on a server sees what a player alone sees', async () => {
  const server = await startServerProcess(STORY);
  const { page } = await openGame({ ...STORY, map: 'elsewhere', realTime: true, size: [800, 500] });
  await page.evaluate((address) => void __qv.joinServer({ address, name: 'Ann' }), server.address);
  await page.waitForURL(/\?map=flat$/);
  const joined = await playStory(page);
  expect(joined).toEqual([
    'You are red',
    expect.stringMatching(/Search your body/),
    expect.any(String),
    expect.stringMatching(/Open/),
  ]);
  await page.evaluate(() => {
    __qv.leaveServer();
    __qv.start({ mode: 'story' });
  });
  expect(await playStory(page)).toEqual(joined);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});
