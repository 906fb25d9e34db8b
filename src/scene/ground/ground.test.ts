/*
 * Checks the generated surface tiles, the per-vertex weights and the sharing of materials. The
 * pixel test reads the raw array that the shared texture is made from, so it needs no renderer.
 * The geometry test runs the update twice on one geometry, to show that attributes are reused and
 * old weights are cleared.
 */
import { expect, test } from 'vitest';
import { BufferAttribute, BufferGeometry } from '#scene/three.ts';
import { blendedTerrainMaterial } from './groundMaterial.ts';
import { updateSurfaceGeometry } from './surfaceGeometry.ts';
import { SURFACE } from './surfaces.ts';
import { surfacePixels, surfaceTexture } from './surfaceTexture.ts';

test('every surface has a tile that repeats without a seam', () => {
  const size = 128;
  const pixels = surfacePixels();
  const red = (layer: number, x: number, y: number) => pixels[((layer * size + y) * size + x) * 4] ?? 0;
  // No relief is written for layer 0, `plain`, so its bytes keep their initial zeros.
  expect(pixels.subarray(0, size * size * 4).every((value) => value === 0)).toBe(true);
  for (const layer of Object.values(SURFACE).filter((surface) => surface !== SURFACE.plain)) {
    const steps = { inside: 0, seam: 0 };
    const tones = new Set<number>();
    for (let y = 0; y < size; y++) {
      steps.inside += Math.abs(red(layer, 63, y) - red(layer, 64, y));
      // The step from the last column to the first is the one seen where tiles meet. It is
      // compared with an ordinary step in the middle of the tile.
      steps.seam += Math.abs(red(layer, size - 1, y) - red(layer, 0, y));
      tones.add(red(layer, y, y));
    }
    // Adding `size` allows one extra brightness step per row.
    expect(steps.seam).toBeLessThan(steps.inside * 2 + size);
    expect(tones.size).toBeGreaterThan(15);
  }
});

test('a ground keeps its attributes and gets new weights', () => {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(Float32Array.of(10, 1, -5, 0, 2, 0), 3));
  const uv = new BufferAttribute(new Float32Array(4), 2);
  geometry.setAttribute('uv', uv);
  // The second pass would show leftovers of the first if weights were not reset.
  for (const share of [1, 0.25]) {
    updateSurfaceGeometry(geometry, 5, (_x, y, _z, weights, vertex) => {
      weights[vertex === 0 ? SURFACE.sand : SURFACE.asphalt] = share * y;
    });
  }
  expect(geometry.getAttribute('uv')).toBe(uv);
  // x and z are divided by the scale of 5: 10 / 5 = 2 and −5 / 5 = −1.
  expect([...uv.array]).toEqual([2, -1, 0, 0]);
  expect([...geometry.getAttribute('surfaceWeightsA').array]).toEqual([0, 0, 0.25, 0, 0, 0, 0, 0]);
  // Asphalt is slot 6, the third component of B. For the second vertex, 0.25 × 2 = 0.5.
  expect([...geometry.getAttribute('surfaceWeightsB').array]).toEqual([0, 0, 0, 0, 0, 0, 0.5, 0]);
});

test('terrain materials share one texture, and one program per variant', () => {
  const [first, second, painted] = [true, true, false].map((vertexColors) =>
    blendedTerrainMaterial({ vertexColors }),
  );
  expect(first).not.toBe(second);
  // By default three.js takes this key from the source text of `onBeforeCompile`, so materials
  // with the same hook match.
  expect(first?.customProgramCacheKey()).toBe(second?.customProgramCacheKey());
  expect(first?.customProgramCacheKey()).not.toBe(painted?.customProgramCacheKey());
  expect(surfaceTexture()).toBe(surfaceTexture());
});
