// The city from several viewpoints, at four times of day.
import type { FreeCamera } from '#testing/browser/gamePage.ts';
import { gameView } from '../gameView.ts';

/** The height of `from` counts from the highest surface below it: ground, jetty or roof. */
const VIEWPOINTS: Readonly<Record<string, FreeCamera>> = {
  street: { from: [-150, 1.7, 33.5], to: [-20, 8, 31], fov: 55 },
  square: { from: [-24, 1.7, 84], to: [10, 7, 40], fov: 55 },
  harbour: { from: [-204, 2, 186], to: [-130, 5, 120] },
  rooftop: { from: [-44, 1.7, 2], to: [0, 6, 80], fov: 65 },
  beach: { from: [132, 1.8, 188], to: [70, 9, 110] },
  air: { from: [-190, 60, 270], to: [10, 6, 20], fov: 48 },
  bay: { from: [180, 150, 180], to: [75, 0, 240], fov: 70 },
  jet: { from: [-120, 150, 250], to: [60, 0, -40], fov: 70 },
};
/**
 * Hours with decimal fractions: 6.6 is 6:36 and 18.6 is 18:36.
 */
const HOURS = { dawn: 6.6, noon: 12, dusk: 18.6, night: 22.5 };

/**
 * The preset given here replaces the `medium` that `gameView` fills in by default.
 */
const HIGH = { map: 'city', preferences: { graphicsPreset: 'high' } } as const;

/**
 * Each viewpoint becomes its own view with its own game, so `street` is saved as `city-street.png`
 * with four pictures in two rows.
 */
const outdoors = Object.entries(VIEWPOINTS).map(([name, viewpoint]) =>
  gameView(`city-${name}`, HIGH, async (game, capture) => {
    // Worked out once per viewpoint, since the hour does not change the surfaces.
    const from = await game.evaluate(({ world, V }, { from: [x, y, z] }) => {
      // The ray falls from y = 500 to y = 0, so its length `t` gives a surface height of 500 - t.
      // A roof met at t = 488 is 12 m high, and an eye 1.7 m above it sits at 13.7. The 0 keeps an
      // eye over the sea above y = 0 when the ground there is lower.
      const hit = world.rayStatic(new V(x, 500, z), new V(0, -1, 0), 500);
      return [x, Math.max(world.map.heightAt(x, z), hit ? 500 - hit.t : 0) + y, z] as const;
    }, viewpoint);
    for (const [label, hour] of Object.entries(HOURS)) {
      await game.evaluate(({ world }, hour) => world.daylight.start(hour), hour);
      await capture(label, { ...viewpoint, from });
    }
  }),
);

/** The open house on the square. */
const indoors = gameView('city-room', HIGH, async (game, capture) => {
  // The heights here are absolute, unlike those in `VIEWPOINTS`: a ray from above would stop at
  // the roof and put the eye on top of the house.
  for (const label of ['dawn', 'noon'] as const) {
    await game.evaluate(({ world }, hour) => world.daylight.start(hour), HOURS[label]);
    await capture(label, { from: [16.6, 3.7, 79.4], to: [11.5, 3.9, 85], fov: 70 });
  }
});

export default [...outdoors, indoors];
