import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';

test('a player who dies falls as a ragdoll, clicks to continue, and leaves a loot bag', async () => {
  const game = await openGame();
  await game.play();
  await game.evaluate(({ world, player }) => {
    world.corpses.configure({ bodyLifetime: 3 });
    player.damage(1000);
  });
  const state = () =>
    game.evaluate(({ world, player }) => ({
      hasRagdoll: player.ragdoll?.externalPose !== undefined,
      hasBag: player.corpse?.bag?.parent === world.scene,
      canRespawn: world.corpses.canRespawn(world.viewer!),
    }));
  await game.step(1.5);
  expect(await state()).toEqual({ hasRagdoll: true, hasBag: false, canRespawn: false });
  expect(await game.page.textContent('.zb-death-status')).toBe('Click or tap to continue');
  await game.page.mouse.down();
  await game.page.mouse.up();
  await game.step(2);
  expect(await state()).toEqual({ hasRagdoll: false, hasBag: true, canRespawn: true });
});
