/*
 * Checks how daylight is derived from the sky's colour alone, when the stage gives no `skySun`.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { lightColor } from '#scene/light.ts';
import { DirectionalLight, HemisphereLight, PerspectiveCamera, Scene } from '#scene/three.ts';
import { AtmosphericSky } from './skyDome.ts';

// The brightest channel counts: the second colour has little red and green, yet its full blue
// makes it day.
test.each([
  ['a dark sky', 0x0b1322, 0],
  ['a deep blue sky', 0x1040ff, 1],
])('without a day and night cycle, %s has the clouds and stars that belong to it', (_, color, daylight) => {
  // Without reflections the constructor never uses the renderer, so none is needed.
  const dome = new AtmosphericSky(undefined as never, new Scene(), false);
  dome.update({
    camera: new PerspectiveCamera(),
    sky: lightColor(color),
    sun: new DirectionalLight(),
    hemi: new HemisphereLight(),
    sunOffset: new V(0, 1, 0),
    underwater: false,
  });
  // Exact equality holds because the smoothstep is clamped outside 0.25 to 0.4.
  expect(dome.inputs.daylight.value).toBe(daylight);
});
