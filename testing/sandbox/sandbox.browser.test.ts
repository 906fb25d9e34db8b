// The sandbox mode in the started program, from the main menu.
import { expect, onTestFinished, test } from 'vitest';
import type { ToolVisuals } from '#client/presentation/visuals/toolVisuals.ts';
import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import { controlPage, openGame } from '../browser/openGame.ts';
import { startProgram } from '../browser/startProgram.ts';
import { browserPlayer } from './browserPlayer.ts';
import { buildCart, clickAt, pushCart, wireLamp } from './builds.ts';
import { buildHouse, HOUSE, previewOf } from './house.ts';

test('a player wires a lamp, builds and pushes a cart, and undoes it all', async () => {
  const program = await startProgram({ content: {}, headless: true });
  onTestFinished(program.close);
  // Long turns need fewer mouse events.
  const game = await controlPage(program.page, { map: 'flat', preferences: { sensitivity: 3 } });
  const player = browserPlayer(game);
  /** The colours of the preview's visible parts. */
  const shown = () =>
    game.evaluate(({ world }) =>
      (world.scene.children as ToolVisuals['beam'][])
        .filter(({ name, visible }) => name === 'toolPreview' && visible)
        .map(({ material }) => material.color.getHex()),
    );
  await game.page.getByRole('button', { name: 'Play', exact: true }).click();
  await game.page.getByRole('button', { name: /^Free Mode/ }).click();
  await game.play('Start Game');
  await player.aim([0, 0, -0.3]);
  expect(await shown()).toEqual([TOOL_PALETTE.invalid]);
  await player.aim([0, 0, -4]);
  expect(await shown()).toEqual([TOOL_PALETTE.spawn]);
  const before = await player.survey();

  await wireLamp(player);
  await player.interact();
  // Who expects it to save would lose everything, also in the spawn menu.
  await game.hold('Tab');
  await game.page.keyboard.press('F5');
  await game.page.getByRole('button', { name: 'Resume game' }).click();
  await game.hold('Tab');
  await game.page.keyboard.press('F5');
  await game.play('Resume game');
  const [, lamp] = (await player.survey()).objects;
  expect(lamp?.on).toBe(true);
  await player.choose('grab');
  await clickAt(player, lamp?.position);
  expect(await shown()).toEqual(Array(3).fill(TOOL_PALETTE.manipulate));
  await player.click();

  await buildCart(player);
  const card = game.page.getByRole('region', { name: 'Tool gun' });
  expect(await card.textContent()).toMatch(/Unfreeze.*7 \/ 200 spawns.*4 \/ 96 joints/);
  const { metres, spins } = await pushCart(player);
  // Pixels of the mouse decide how squarely the player meets the cart.
  expect(metres).toBeGreaterThan(1);
  for (const spin of spins) expect(spin).toBeGreaterThan(3);

  await player.choose('weld');
  const { objects } = await player.survey();
  for (const wheel of objects.slice(2, 4)) await clickAt(player, wheel.position);
  expect((await player.survey()).counts.joints).toBe(5);

  for (let n = 0; n < 40 && (await player.status()).spawned; n++) await game.hold('KeyZ');
  await game.hold('KeyX');
  expect(await player.survey()).toEqual(before);

  await game.evaluate(({ player }) => void player.damage(1000));
  await game.step(0.2);
  expect(await shown()).toEqual([]);
});

test('a player builds a whole house without an undo, and the pause menu asks before it removes that', async () => {
  const game = await openGame({ mode: 'sandbox', preferences: { sensitivity: 3 } });
  await game.play();
  const player = browserPlayer(game);
  const preview = () => game.evaluate(previewOf);
  expect(await buildHouse({ ...player, preview })).toEqual(HOUSE);

  const press = (name: string) => game.page.getByRole('button', { name }).click();
  const spawned = async () => (await player.status()).spawned;
  await game.hold('Escape');
  await press('Clean up my spawns');
  await press('Keep my spawns');
  await press('Clean up my spawns');
  expect(await spawned()).toBe(HOUSE.length);
  await press(`Remove all my spawns (${HOUSE.length})`);
  expect(await spawned()).toBe(0);
});
