/*
 * Checks the default daylight and the sun's shadow box on bare lights, without a renderer.
 * `lights()` sets up the shadow map and its box, which together fix the texel size that the
 * snapping test expects.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { Color, DirectionalLight, HemisphereLight } from '#scene/three.ts';
import { configureSunShadow, followNaturalSun, resetNaturalLight } from './naturalLight.ts';

function lights() {
  const sun = new DirectionalLight();
  sun.shadow.mapSize.setScalar(1024);
  configureSunShadow(sun);
  return { sun, hemi: new HemisphereLight(), sunOffset: new V() };
}

test('daylight is the world’s default until a world brings its own', () => {
  const stage = lights();
  resetNaturalLight(stage);
  expect(stage.sun.intensity).toBeCloseTo(Math.PI);
  expect(stage.hemi.intensity).toBeCloseTo(0.32 * Math.PI);
  // Linear colour, not sRGB.
  expect(stage.sun.color).toEqual(new Color(1, 0xf1 / 255, 0xdd / 255));
  expect(stage.sunOffset.length()).toBeCloseTo(73.824115301167);
});

test('the sun’s shadows follow in whole texels across the light, and all the way up', () => {
  const stage = lights();
  resetNaturalLight(stage);
  const { sun, sunOffset } = stage;
  // The same two axes that `snapToTexels` derives; along the light itself nothing is rounded.
  const forward = sunOffset.clone().normalize();
  const right = new V(0, 1, 0).cross(forward).normalize();
  const up = forward.clone().cross(right);
  for (const point of [new V(3.3, 1.7, -8), new V(3.31, 30, -8.02)]) {
    followNaturalSun(stage, point);
    for (const axis of [right, up]) {
      // The box is 90 m wide and the map 1024 texels: 90 / 1024 = 0.087890625 m.
      const texels = sun.target.position.dot(axis) / 0.087890625;
      expect(texels).toBeCloseTo(Math.round(texels), 6);
    }
    // Rounding moves the point by at most half a texel on each axis, together about 0.062 m.
    expect(sun.target.position.distanceTo(point)).toBeLessThan(0.0621 + 1e-6);
    expect(sun.position.clone().sub(sun.target.position).distanceTo(sunOffset)).toBeCloseTo(0);
  }
});

test('a light from straight above follows the point itself', () => {
  const stage = { ...lights(), sunOffset: new V(0, 50, 0) };
  // The cross product with the up axis is zero here, so the point must come through unrounded.
  followNaturalSun(stage, new V(1.234, 2, 3.456));
  expect(stage.sun.target.position).toEqual(new V(1.234, 2, 3.456));
});
