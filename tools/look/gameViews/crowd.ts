// Thirty characters on the city's square, from the player's eyes and from close by.
import { gameView } from '../gameView.ts';

/**
 * The crowd is placed in the page in one go, then gets two seconds to settle before both pictures.
 */
export default gameView('crowd', { map: 'city' }, async (game, capture) => {
  await game.evaluate(({ world, player, spawn, V }) => {
    world.daylight.start(14.5);
    player.placeOnGround({ x: -16, y: world.groundHeight(-16, 88), z: 88 });
    player.faceToward(new V(-9, 3.4, 70));
    for (let n = 0; n < 30; n++) {
      // The root spreads the characters evenly over a disc, from 1.2 m to about 6.6 m around (-12,
      // 79), while 2.4 radians per step keeps neighbours in the series apart. The player, almost
      // 10 m from the centre, stands outside it.
      const radius = 1.2 * Math.sqrt(n + 1);
      const character = spawn(-12 + radius * Math.sin(n * 2.4), 79 + radius * Math.cos(n * 2.4), n * 1.3);
      // For every fourth character `n % 4` is 3, past the end of the list, so it gets no activity.
      character.activity = ['chat', 'phone', 'look'][n % 4];
    }
  });
  await game.step(2);
  await capture('first person');
  await capture('close', { from: [-4, 3.6, 85], to: [-12, 2.6, 79], fov: 40 });
});
