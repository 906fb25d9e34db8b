import { expect, test } from 'vitest';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import { type Game, openGame } from '#testing/browser/openGame.ts';
import { addonPackage } from '#testing/testContent.ts';

async function holdTrigger(game: Game, seconds?: number): Promise<void> {
  await game.page.mouse.down();
  await game.step(seconds);
  await game.page.mouse.up();
  await game.step();
}

async function arm(game: Game, id: string): Promise<void> {
  await game.evaluate(({ player, equip }, id) => {
    if (!player.inv.slots.backpack) player.carry('daypack', 1);
    equip(player, id);
    player.pitch = 0;
  }, id);
  await game.step(1);
}

test('the mouse fires, throws and heals, and R reloads', async () => {
  const game = await openGame();
  await game.play();
  const state = () =>
    game.evaluate(({ world, player }) => ({
      ammo: player.item.ammo ?? 0,
      pitch: player.pitch,
      health: world.characters[1]?.health ?? 0,
      flying: world.projectiles.list.length,
    }));
  await arm(game, 'glock');
  expect((await state()).ammo).toBe(15);
  await game.evaluate(({ player, spawn }) => {
    spawn(0, -2.4).team = 'enemy';
    player.carry('ammo9', 15);
    player.pitch = -0.3;
  });
  await game.step();
  await holdTrigger(game, 1);
  const shot = await state();
  expect(shot.ammo).toBe(14);
  expect(shot.health).toBeLessThan(100);
  await game.hold('KeyR');
  await game.step(1.5);
  expect((await state()).ammo).toBe(15);

  await arm(game, 'healTool');
  await game.evaluate(
    ({ world, player }) => void Object.assign(world.characters[1] ?? {}, { team: player.team }),
  );
  await holdTrigger(game, 0.5);
  expect((await state()).health - shot.health).toBeCloseTo(7.5, 0);

  await arm(game, 'smg');
  const before = await state();
  await holdTrigger(game, 1);
  const burst = await state();
  expect(before.ammo - burst.ammo).toBeGreaterThan(5);
  expect(burst.pitch).toBeGreaterThan(before.pitch);
  await arm(game, 'grenade');
  await holdTrigger(game);
  expect((await state()).flying).toBe(1);
});

test("an addon's gun is held with its own model, and fires", async () => {
  const source = `export default {
    id: 'pipes', version: '1.0.0', provides: { items: ['pipes.gun'], weaponModels: ['pipes.gun'] },
    install({ content }) {
      content.weaponModels.add('pipes.gun', { apiVersion: 1, url: new URL('./pipe.glb', import.meta.url).href });
      content.items.add('pipes.gun', {
        ...content.items.get('rifle'), model: 'pipes.gun', view: 'pipes.gun', auto: false, magazine: 6,
        weapon: { apiVersion: 1, preset: 'rifle', emitters: [{}, {}] },
      });
    },
  };`;
  const pipe = await glbOf({ geometry: box(0.1, 0.1, 1), material: { name: 'steel' } });
  const game = await openGame({ files: { ...addonPackage('pipes', source), 'addons/pipes/pipe.glb': pipe } });
  await game.play();
  await arm(game, 'pipes.gun');
  await holdTrigger(game);
  expect(await game.evaluate(({ player }) => player.item.ammo)).toBe(4);
});
