// The places that War is fought for: each house from outside, inside and on its roof, by day and at night.
import { BUILDING_STYLES } from '#simulation/map/city/buildingStyles/buildingStyles.ts';
import type { BuildingStyleId } from '#simulation/map/mapDefinition.ts';
import type { FreeCamera } from '#testing/browser/gamePage.ts';
import city from '../../../bundled/maps/city/city.js';
import { gameView } from '../gameView.ts';

const HOURS = { noon: 12, night: 22.5 };

/** In the house's own coordinates: across, up from the ground floor, and along. */
const viewpoints = (entrance: number): Readonly<Record<string, FreeCamera>> => ({
  front: { from: [-3, 1.7, 9.5], to: [0, 1.8, 0], fov: 65 },
  back: { from: [10, 1.7, -12], to: [0, 1.8, 0], fov: 60 },
  inside: { from: [1.2, 1.65, -2.9], to: [-2, 1.1, 2], fov: 75 },
  entrance: { from: [entrance, 1.65, 4.4], to: [0, 1.2, -3], fov: 75 },
  roof: { from: [-3, 4.65, 3], to: [2, 3.6, -3], fov: 75 },
  above: { from: [-16, 15, 20], to: [0, 1, 0], fov: 60 },
});

export default city.openBuildings.map(({ x, z, yaw, style }) => {
  const doorway = BUILDING_STYLES[style as BuildingStyleId].openings.front.find(({ sill }) => sill === 0);
  return gameView(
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
        for (const [name, { from, to, fov }] of Object.entries(viewpoints(doorway?.at ?? 0))) {
          await capture(`${name}, ${hour}`, { from: place(from, ground), to: place(to, ground), fov });
        }
      }
    },
  );
});
