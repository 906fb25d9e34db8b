/*
 * Checks the cascade geometry with plain numbers and a bare light, without drawing. The split
 * distances and bounding spheres are computed directly. For the snapping, a light is placed at
 * nearby centres and its target is read back in texels along the map's own axes.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { DirectionalLight } from '#scene/three.ts';
import { cascadeSpheres, cascadeSplits, placeCascade } from './cascades.ts';

test('cascade splits are halfway between uniform and logarithmic', () => {
  const borders = cascadeSplits(0.05, 260);
  // The uniform split is 0.05 + 259.95 / 3 = 86.7 and the logarithmic one 0.05 × 5200^(1/3) ≈
  // 0.87, which average to 43.78.
  expect(borders[0]).toBeCloseTo(43.78311955267045, 9);
  expect(borders[1]).toBeCloseTo(94.17870187621807, 9);
  expect(borders[2]).toBeCloseTo(260, 9);
});

// 0.4 lies below the 45° to which narrow views are widened, 0.97 above it, so both branches are
// covered.
test.each([0.4, 0.97])(
  'every map covers what is seen up to its border, for corners %f rad off the middle',
  (angle) => {
    // The first split, 30, stays below the first cascade's 32 m cap. A larger one would be cut,
    // and its sphere would miss the border tested here.
    cascadeSpheres([30, 94, 260], angle).forEach(({ distance, radius }, i) => {
      const border = [30, 94, 260][i]!;
      for (let off = 0; off <= angle; off += angle / 8) {
        const [along, aside] = [border * Math.cos(off), border * Math.sin(off)];
        expect(Math.hypot(along - distance, aside)).toBeLessThanOrEqual(radius + 1e-9);
      }
      // The sphere must also reach back to the camera. At 45° both values are equal but for
      // rounding, hence the tolerance.
      expect(distance).toBeLessThanOrEqual(radius + 1e-9);
    });
  },
);

test('a cascade snaps to its texel grid as its centre moves', () => {
  const light = new DirectionalLight();
  light.shadow.mapSize.setScalar(1024);
  const towards = new V(0, 1, 1).normalize();
  // The box is twice the radius of 50 wide, spread over 1024 texels.
  const texel = 100 / 1024;
  const across = (x: number, y: number) => {
    placeCascade(light, new V(x, y, 3), 50, towards);
    const { x: right, y: up, z } = light.target.position;
    // With the light along (0, 1, 1), the map's up axis is (0, 1, -1) / √2, so z counts too.
    return [right / texel, (up - z) / Math.SQRT2 / texel];
  };
  for (const place of [across(1, 2), across(1.03, 2.4), across(17.7, -9)]) {
    for (const texels of place) expect(texels).toBeCloseTo(Math.round(texels), 6);
  }
});
