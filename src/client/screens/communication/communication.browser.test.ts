import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';
import { RADIO_MODE } from '#testing/network/radioMode.ts';

test('in local play the panel picks a radio channel, and lists controls and players', async () => {
  const game = await openGame({ ...RADIO_MODE, size: [1280, 720] });
  const { page } = game;
  const dialog = page.getByRole('dialog', { name: 'Communication and controls' });
  const state = () => game.evaluate(({ world, input }) => [world.state, input.ui]);
  await game.play();
  await game.hold('KeyV');
  expect(await page.textContent('#banner')).toBe('Join a server with voice enabled to use the microphone.');
  expect(await page.textContent('#radio-channel')).toBe('Radio · Alpha');

  await game.hold('Tab');
  expect(await dialog.getByRole('button').allTextContents()).toEqual(['Close', '✓ Alpha', 'Bravo']);
  expect(await state()).toEqual(['play', true]);
  await game.screenshot('communication-radio');
  await dialog.getByRole('button', { name: 'Bravo' }).click();
  await game.step();
  expect(await page.textContent('#radio-channel')).toBe('Radio · Bravo');
  await game.screenshot('communication-indicator');
  const turnWheel = async () => {
    await page.mouse.wheel(0, 100);
    await game.step();
    return game.evaluate(({ player }) => player.item.def.name);
  };
  expect([await turnWheel(), await page.textContent('#radio-channel')]).toEqual([
    'Handheld Radio',
    'Radio · Alpha',
  ]);
  // Without another channel, it switches items again.
  await game.evaluate(({ services }) =>
    services.voice.configure({ channels: [{ id: 'a', label: 'Alpha' }] }),
  );
  expect(await turnWheel()).toBe('Rocks');
  await game.hold('Digit8');

  await game.hold('F1');
  const controls = await dialog.getByRole('listitem').allTextContents();
  expect(controls).toContain('V — Proximity voice (hold)');
  expect(controls.join()).toMatch(/^(?!.*More controls).*Jump/);
  await game.screenshot('communication-help');
  await game.hold('Escape');
  expect([await dialog.isVisible(), await state()]).toEqual([false, ['play', false]]);

  await game.hold('F2');
  expect(await dialog.getByRole('listitem').allTextContents()).toEqual(['You']);
  await game.evaluate(({ input }) => input.onFocusLost?.());
  expect([await dialog.isVisible(), await state()]).toEqual([false, ['paused', true]]);
  await game.play();
  await game.hold('F2');
  await game.hold('Backquote');
  expect(await dialog.isVisible()).toBe(false);
});
