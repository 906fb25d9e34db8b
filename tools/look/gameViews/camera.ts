// The player's cameras with a rifle, driven by real input.
import { gameView } from '../gameView.ts';

/**
 * Makes six pictures in three columns: each camera at rest and aiming, then two at the wall. The
 * block behind the player is there for the walk backwards at the end.
 */
export default gameView(
  'camera',
  {
    columns: 3,
    size: [640, 360],
    mapData: { objects: [{ type: 'block', position: [0, 1.5, 4], size: [12, 3, 1] }] },
  },
  async (game, capture) => {
    await game.evaluate(({ player, equip, spawn }) => {
      equip(player, 'rifle');
      spawn(1, -8, Math.PI);
    });
    // The names are only captions. They fit because play starts in first person and each pass ends
    // by cycling the view.
    for (const camera of ['first person', 'third person']) {
      await game.step(1);
      await capture(camera);
      // The button stays down through the step and the picture. It is released before the view
      // changes, so the next camera starts without aiming.
      await game.page.mouse.down({ button: 'right' });
      await game.step(1);
      await capture(`${camera}, aiming`);
      await game.page.mouse.up({ button: 'right' });
      await game.evaluate(({ world }) => world.view.cycle());
    }
    // The loop has already cycled twice, so this is the third change of view before the player
    // walks backwards.
    await game.evaluate(({ world }) => world.view.cycle());
    await game.hold('KeyS', 2);
    await capture('backed against a wall');
    await capture('from the side', { from: [4, 1.6, 0], to: [0, 1, 3] });
  },
);
