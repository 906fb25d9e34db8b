// Particle effects, frame by frame.
import { PARTICLE_KINDS } from '#client/effects/particleKinds.ts';
import { recordKeys } from '#core/plainData.ts';
import { gameView } from '../gameView.ts';

export default [
  gameView('effects-explosion', {}, async (game, capture) => {
    await game.evaluate(({ world, V }) => world.effects.explosion(new V(0, 0.5, -14), 6));
    // Each step adds to the ones before, so the pictures show the explosion 0.05, 0.2, 0.6 and 1.2
    // seconds after it starts.
    for (const seconds of [0.05, 0.15, 0.4, 0.6]) {
      await game.step(seconds);
      await capture(`+${seconds} s`);
    }
  }),
  gameView('effects-bursts', {}, async (game, capture) => {
    // Read in Node and handed to the page, because the captions need the same names in the same
    // order.
    const kinds = recordKeys(PARTICLE_KINDS);
    await game.evaluate(({ world, V }, kinds) => {
      for (const [n, kind] of kinds.entries()) {
        // Centres the row on x = 0 with 1 m between bursts: five kinds would stand at -2, -1, 0, 1
        // and 2.
        world.effects.burst(new V(n - (kinds.length - 1) / 2, 0.6, -5), kind, 12, 1.8, 2.5);
      }
    }, kinds);
    for (const seconds of [0.12, 0.23]) {
      await game.step(seconds);
      await capture(`+${seconds} s: ${kinds.join(', ')}`);
    }
    // Lets the bursts fade, so that they do not mix with the shots.
    await game.step(3);
    await game.evaluate(({ world, V }) => {
      for (const [n, surface] of (['stone', 'metal', 'dirt'] as const).entries()) {
        // Each surface gets its own line of fire, 1 m further back and ending 0.6 m lower than the
        // one before.
        world.effects.shot(new V(-3, 1.4, -4 - n), new V(4, 1.2 - n * 0.6, -8 - n), surface);
      }
    });
    await game.step();
    await capture('shots');
  }),
];
