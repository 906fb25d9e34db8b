// The edges of maps that the sea surrounds: from the air, the water and the land, and under water.
import { gameView } from '../gameView.ts';

/**
 * Builds a square map centred on the origin. `size` must be even, or the number of samples is not
 * whole.
 */
const view = (name: string, size: number, heightAt: (x: number, z: number) => number) => {
  const edge = size / 2;
  // Samples lie 2 m apart and both ends count: a size of 64 has 32 cells and so 33 samples per
  // side.
  const samples = size / 2 + 1;
  // Rows run along x first, so with 33 samples index 33 is x = 0, z = 2. `heightAt` gets distances
  // from the map's corner, from 0 to `size`, not world coordinates.
  const heights = Array.from({ length: samples * samples }, (_, i) =>
    heightAt((i % samples) * 2, Math.floor(i / samples) * 2),
  );
  return gameView(
    name,
    {
      size: [640, 360],
      mapData: {
        ocean: true,
        spawn: [0, 8, 0],
        bounds: { minX: -edge, maxX: edge, minZ: -edge, maxZ: edge },
        terrain: {
          width: samples,
          depth: samples,
          cell: 2,
          origin: [-edge, 0, -edge],
          heights,
          surface: 'grass',
        },
      },
    },
    async (_game, capture) => {
      // The cameras are placed from `edge`, so the same four shots fit both sizes.
      await capture('from the air', { from: [edge + 60, 50, edge + 80], to: [0, 0, 0] });
      await capture('from the water', { from: [edge + 35, 1.2, edge - 12], to: [0, 3, 0] });
      await capture('from the land', { from: [edge - 6, 8, 0], to: [edge + 8, 0, 14] });
      await capture('under water', { from: [edge + 14, -3, 4], to: [edge, -1, 0] });
    },
  );
};

/**
 * The hills stay between 4.5 - 2.5 = 2 and 4.5 + 2.5 = 7, above the sea and below the spawn height
 * of 8.
 */
export default [
  view('coast-flat', 64, () => 2),
  view('coast-hills', 240, (x, z) => 4.5 + 1.5 * Math.sin(x * 0.09) + Math.sin(z * 0.13 + 1)),
];
