// The harbour from below and just above the surface.
import { gameView } from '../gameView.ts';

const SAMPLES = 31;
/** An island whose terrain ends just below the surface: the sea around it is open. */
const shoal = Array.from({ length: SAMPLES * SAMPLES }, (_, i) => {
  const away = Math.hypot((i % SAMPLES) - 15, Math.floor(i / SAMPLES) - 15);
  return Math.max(-0.4, 3 - away * 0.21);
});

export default [
  gameView('underwater', { map: 'city', size: [640, 360] }, async (_game, capture) => {
    await capture('below', { from: [-204, -1.2, 196], to: [-204, -1, 180] });
    await capture('above', { from: [-204, 2.5, 200], to: [-204, 1, 180] });
  }),
  gameView(
    'shoal',
    {
      size: [640, 360],
      mapData: {
        ocean: true,
        terrain: { width: SAMPLES, depth: SAMPLES, cell: 4, origin: [-60, 0, -60], heights: shoal },
        bounds: { minX: -60, maxX: 60, minZ: -60, maxZ: 60 },
      },
    },
    async (_game, capture) => {
      await capture('the edge from the air', { from: [-30, 30, 60], to: [60, 0, -60] });
      await capture('from the beach', { from: [20, 4, 20], to: [90, 0, 60] });
    },
  ),
];
