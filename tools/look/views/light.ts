// The light of the world in a small town, at four hours and with every graphics preset.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { createOcean } from '#client/rendering/ocean.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { type GraphicsPreset, graphicsValues } from '#client/settings/graphicsSettings.ts';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { waveHeight } from '#core/waves.ts';
import { buildTown, heightAt } from '../town.ts';
import type { View } from '../view.ts';

/**
 * Renders the same town from fixed viewpoints while the hour and the graphics preset vary. `view`
 * turns one combination into a named picture; drawing it builds the stage, the town, the sea and
 * the daylight anew, after disposing of the stage drawn before. The list at the end crosses four
 * places with four hours at the high preset, then adds a few single cases.
 */
const places = {
  street: { from: new V(-14, 3.2, 9), to: new V(12, 3.6, -12) },
  beach: { from: new V(-4, 3, 34), to: new V(22, 2.6, 22) },
  roof: { from: new V(-40, 24, 40), to: new V(12, 2, -16) },
  sea: { from: new V(30, 4, 60), to: new V(-10, 5, -20) },
  shore: { from: new V(10, 3.4, 22), to: new V(21, 0, 34) },
  sunrise: { from: new V(-30, 3, 44), to: new V(20, 6, 56) },
  diving: { from: new V(12, -1.5, 58), to: new V(18, 0.5, 44) },
  hall: { from: new V(-13, 3, 16), to: new V(-24, 2.4, 5) },
} as const;
/**
 * Hours of the day with decimals: 6.6 is 6:36 and 22.5 is 22:30.
 */
const hours = { dawn: 6.6, noon: 12, dusk: 18.6, night: 22.5 } as const;

let lastStage: Stage | undefined;

function view(
  place: keyof typeof places,
  hour: keyof typeof hours | 'plain',
  preset: GraphicsPreset,
  changes = {},
): View {
  return {
    name: `light-${place}-${hour}-${preset}${Object.keys(changes).join('')}`,
    size: [1280, 720],
    async draw(canvas) {
      // The same clock time for each picture, so that differences come from the place, the hour
      // and the preset.
      clock.t = 7;
      lastStage?.dispose();
      const stage = createStage(canvas, graphicsValues({ graphicsPreset: preset, ...changes }));
      lastStage = stage;
      const town = buildTown(stage.scene);
      stage.mapGeometry = { chunks: town.chunks };
      const ocean = createOcean(stage.scene);
      ocean.setSeabed(heightAt);
      // Comes after the town, whose lamps it needs.
      const daylight = new Daylight(stage, town.lamps);
      // With "plain" no hour is started, which leaves the light as the stage and the `Daylight`
      // constructor set it up.
      if (hour !== 'plain') daylight.start(hours[hour]);
      const { from, to } = places[place];
      stage.camera.position.copy(from);
      stage.camera.lookAt(to);
      daylight.placeLights(from);
      stage.followSun(from);
      ocean.update(from.x, from.z);
      // The eye counts as under water only when more than 0.02 below the wave at its own spot.
      // This is decided from the position, not from the name of the place.
      stage.setUnderwater(from.y < waveHeight(from.x, from.z) - 0.02);
      stage.render();
      // Read after rendering, since the counters describe the frame just drawn.
      const { calls, triangles } = stage.renderer.info.render;
      console.warn(`${calls} draw calls, ${triangles} triangles`);
    },
  };
}

export default [
  ...(['street', 'beach', 'roof', 'sea'] as const).flatMap((place) =>
    (['dawn', 'noon', 'dusk', 'night'] as const).map((hour) => view(place, hour, 'high')),
  ),
  ...(['low', 'medium'] as const).flatMap((preset) => [
    view('street', 'noon', preset),
    view('roof', 'dusk', preset),
  ]),
  view('hall', 'noon', 'high'),
  view('diving', 'noon', 'high'),
  view('shore', 'noon', 'high'),
  view('sunrise', 'dawn', 'high'),
  view('street', 'plain', 'high'),
];
