// The places that War is fought for: each house from outside, inside and on its roof, by day and at night.
import type { FreeCamera } from '#testing/browser/gamePage.ts';
import city from '../../../bundled/maps/city/city.js';
import { gameView } from '../gameView.ts';

const HOURS = { noon: 12, night: 22.5 };

/** In the house's own coordinates: across, up from the ground floor, and along. */
const VIEWPOINTS: Readonly<Record<string, FreeCamera>> = {
  front: { from: [-7, 1.7, 13], to: [0, 1.8, 0], fov: 60 },
  back: { from: [10, 1.7, -12], to: [0, 1.8, 0], fov: 60 },
  inside: { from: [2.9, 1.65, 2.9], to: [-2, 1.1, -2], fov: 75 },
  entrance: { from: [0.5, 1.65, 4.4], to: [0, 1.2, -3], fov: 75 },
  roof: { from: [-3, 4.65, 3], to: [2, 3.6, -3], fov: 75 },
  above: { from: [-16, 15, 20], to: [0, 1, 0], fov: 60 },
};

export default city.openBuildings.map(({ x, z, yaw, style }) =>
  gameView(
    `place-${style}`,
    { map: 'city', columns: 3, preferences: { graphicsPreset: 'high' } },
    async (game, capture) => {
      const place = ([across, up, along]: FreeCamera['from'], ground: number): FreeCamera['from'] => [
        x + across * Math.cos(yaw) + along * Math.sin(yaw),
        ground + up,
        z - across * Math.sin(yaw) + along * Math.cos(yaw),
      ];
      for (const [hour, time] of Object.entries(HOURS)) {
        const ground = await game.evaluate(
          ({ world }, { time, x, z }) => {
            world.daylight.start(time);
            return world.groundHeight(x, z, world.map.heightAt(x, z));
          },
          { time, x, z },
        );
        for (const [name, { from, to, fov }] of Object.entries(VIEWPOINTS)) {
          await capture(`${name}, ${hour}`, { from: place(from, ground), to: place(to, ground), fov });
        }
      }
    },
  ),
);
