// One round of War in the started program, as a player lives it: from the main menu to the round's end and back.
import { expect, onTestFinished, test } from 'vitest';
import { isMouseCaptured, isRoundEndDismissible } from '../browser/gamePage.ts';
import { controlPage } from '../browser/openGame.ts';
import { startProgram } from '../browser/startProgram.ts';

const SETTINGS = { Minutes: 1, 'Soldiers on each side': 6, Civilians: 0 };

test('a player fights, loots, drives, dies, continues, and sees the round end', async () => {
  const program = await startProgram({ headless: true });
  onTestFinished(program.close);
  const { page, evaluate, play, step, hold } = await controlPage(program.page);
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  /** Steps the game until the condition holds. */
  async function stepUntil(condition: () => Promise<unknown>, seconds: number, what: string): Promise<void> {
    for (let time = 0; !(await condition()); time += 0.2) {
      if (time > seconds) throw new Error(`After ${seconds} s of play, still not: ${what}`);
      await step(0.2);
    }
  }

  await button('Play').click();
  await button(/^War/).click();
  for (const [label, value] of Object.entries(SETTINGS)) {
    await page.getByLabel(label).fill(`${value}`);
    await page.keyboard.press('Enter');
  }
  await play('Start Game');
  await step(1);

  // The player meets an enemy on the open square, away from parked vehicles, whose prompt would come first.
  const enemy = await evaluate(({ world, player }) => {
    const enemy = world.characters.find(({ team }) => team !== player.team);
    const site = world.map.objectiveSites.find(({ id }) => id === 'plaza');
    if (!enemy || !site) throw new Error('Nobody to fight');
    player.placeOnGround(world.openSpot(site.pos.x, site.pos.z));
    enemy.placeOnGround(world.openSpot(site.pos.x + 5, site.pos.z));
    return world.replication.id(enemy);
  });
  await page.mouse.down();
  const isEnemyDead = () =>
    evaluate(({ world, player, V }, id) => {
      const enemy = world.characters.find((one) => world.replication.id(one) === id);
      // The others fire back.
      player.health = player.maxHealth;
      if (enemy?.alive) player.faceToward(new V(0, 1.1, 0).add(enemy.pos));
      return enemy?.alive === false;
    }, enemy);
  await stepUntil(isEnemyDead, 20, 'the enemy is dead');
  await page.mouse.up();
  await page.locator('.chat-passive', { hasText: /killed/ }).waitFor();

  await evaluate(({ world, player, V }, id) => {
    const body = world.characters.find((one) => world.replication.id(one) === id);
    const at = body?.lootPos(new V()) ?? player.pos;
    player.placeOnGround(world.openSpot(at.x, at.z));
  }, enemy);
  await stepUntil(() => page.locator('#prompt', { hasText: 'Search' }).isVisible(), 5, 'a body to search');
  await hold('KeyF');
  const carried = () => evaluate(({ player }) => player.inv.all().length);
  const before = await carried();
  await page.locator('.inv-searched ~ .inv-containers .inv-tile').first().click({ button: 'right' });
  await expect.poll(carried).not.toBe(before);
  await page.keyboard.press('Escape');
  await page.waitForFunction(isMouseCaptured);

  const parked = await evaluate(({ world, player }) => {
    const vehicle = world.vehicles.find(
      ({ team, alive, driver }) => alive && !driver && (!team || team === player.team),
    );
    if (!vehicle) throw new Error('The motor pool is empty');
    player.placeOnGround(world.openSpot(vehicle.pos.x + 2.5, vehicle.pos.z));
    return vehicle.pos.toArray();
  });
  await step(0.2);
  await hold('KeyF', 0.2);
  const driven = () =>
    evaluate(({ player, V }, from) => player.vehicle?.pos.distanceTo(new V(...from)), parked);
  expect(await driven()).toBeLessThan(1);
  // It would only change the view on foot.
  await hold('KeyC');
  expect(await evaluate(({ world }) => world.view.id)).toBe('first');
  await hold('KeyW', 3);
  expect(await driven()).toBeGreaterThan(3);

  await evaluate(({ player }) => void player.damage(1000));
  await stepUntil(() => page.getByText('Click or tap to continue').isVisible(), 5, 'the player may continue');
  await page.mouse.down();
  await page.mouse.up();
  await step(0.2);
  await page.getByRole('button', { name: 'Medic' }).click();
  await stepUntil(() => evaluate(({ world }) => world.player?.alive), 12, 'the player is back');
  expect(await evaluate(({ player }) => player.role)).toBe('medic');

  await stepUntil(() => page.isVisible('#endText'), 120, 'the round is over');
  await page.waitForFunction(isRoundEndDismissible);
  await page.keyboard.press('KeyR');
  await button('Play').waitFor();
});
