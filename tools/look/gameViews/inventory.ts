// The inventory screen and the touch controls.
import type { Game } from '#testing/browser/openGame.ts';
import { gameView } from '../gameView.ts';
import { screenViews } from '../screenView.ts';

/** A loaded player, beside a body and some dropped items. */
const furnish = (game: Game) =>
  game.evaluate(({ world, player, services: { equipment }, spawn }) => {
    const { x, z } = player.pos;
    const body = spawn(x + 1, z);
    body.name = 'Baker';
    for (const id of ['daypack', 'revolver', 'knife']) equipment.give(body, id);
    body.damage(1000);
    equipment.outfit(player, 'civilian');
    const worn = [
      'hikingPack',
      'plateCarrier',
      'helmet',
      'tacticalGloves',
      'rifle',
      'shotgun',
      'glock',
      'katana',
    ];
    const carried = ['grenade', 'smokeGrenade', 'redDot', 'suppressor', 'plateL3', 'bat', 'radio', 'rocket'];
    for (const id of [...worn, ...carried]) equipment.give(player, id);
    const dropper = spawn(x - 0.3, z);
    for (const id of ['smg', 'healTool', 'duffel']) equipment.give(dropper, id);
    const loose = dropper.inv.all().filter(({ id }) => ['smg', 'healTool', 'duffel'].includes(id));
    for (const item of loose) dropper.inv.remove(item);
    world.pickups.drop(player, loose);
    world.removeCharacter(dropper);
    for (let step = 0; step < 60; step++) world.simulate(1 / 60);
  });

async function open(game: Game, isSearching: boolean): Promise<void> {
  await furnish(game);
  await game.evaluate(({ world, game }, isSearching) => {
    game.inventory.show(isSearching ? { body: world.characters.find(({ name }) => name === 'Baker') } : {});
  }, isSearching);
}

export default [
  ...screenViews({
    async 'inventory-drag'(game) {
      await game.play();
      await open(game, false);
      await game.page.locator('#inventoryNearby .inv-tile').first().hover();
      await game.page.mouse.down();
      await game.page.locator('[data-container="hikingPack"] .inv-grid').hover();
    },
    async 'inventory-search'(game) {
      await game.play();
      await open(game, true);
    },
  }),
  gameView('touch', { touch: true, size: [844, 390], mode: 'war' }, async (game, capture) => {
    const tap = async (name: string) => {
      await game.step();
      await game.page.getByRole('button', { name, exact: true }).tap();
      await game.step();
    };
    await tap('Sprint');
    await capture('On foot');
    await tap('More');
    await capture('More controls');
    await tap('More');
    await open(game, true);
    await capture('Inventory');
    await game.page.locator('#inventoryNearby .inv-tile').last().tap();
    await capture('Inventory, scrolled');
  }),
];
