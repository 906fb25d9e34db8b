// Each gun in the player's hands: at the hip, aimed, and while its magazine is being changed.
import { ITEMS } from '#content/stock/items.ts';
import { gameView } from '../gameView.ts';

/**
 * Taken from the stock items, so a gun added there joins the sheet without a change here.
 */
const guns = Object.entries(ITEMS).flatMap(([id, def]) => (def?.kind === 'gun' ? [id] : []));

/**
 * Three pictures per gun in six columns put two guns on each row.
 */
export default gameView(
  'first-person-guns',
  { columns: 6, size: [480, 300], preferences: { graphicsPreset: 'medium' } },
  async (game, capture) => {
    // Hides these two parts of the HUD so that they do not cover the hands.
    await game.page.addStyleTag({ content: '#weapon, #status { visibility: hidden }' });
    await game.evaluate(({ player, services, spawn }) => {
      services.equipment.outfit(player, 'civilian');
      player.carry('daypack', 1);
      spawn(1, -8, Math.PI);
    });
    for (const id of guns) {
      await game.evaluate(({ player, services, equip }, id) => {
        // Takes away the gun of the previous round before the next one is equipped, so guns do not
        // pile up on the player.
        if (player.item.def.kind === 'gun') services.equipment.take(player, player.item.id);
        equip(player, id);
        const { def } = player.item;
        // One round in the gun and one carried leave something to reload with.
        if (def.kind === 'gun') player.carry(def.ammo, 1);
        player.item.ammo = 1;
        // The previous round ends in the middle of a reload, so its timer is cleared along with
        // the direction of view.
        Object.assign(player, { yaw: 0, pitch: 0, reloadT: 0 });
      }, id);
      await game.step(2.5);
      await capture(id);
      await game.page.mouse.down({ button: 'right' });
      await game.step(1);
      await capture(`${id}, aimed`);
      await game.page.mouse.up({ button: 'right' });
      await game.step(0.5);
      // With the next step this puts the picture one second after the key goes down, while the
      // reload is still running.
      await game.hold('KeyR', 0.1);
      await game.step(0.9);
      await capture(`${id}, reloading`);
    }
  },
);
