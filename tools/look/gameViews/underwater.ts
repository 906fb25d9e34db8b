// The harbour from below and just above the surface.
import { gameView } from '../gameView.ts';

export default [
  gameView('underwater', { map: 'city', size: [640, 360] }, async (_game, capture) => {
    await capture('below', { from: [-204, -1.2, 196], to: [-204, -1, 180] });
    await capture('above', { from: [-204, 2.5, 200], to: [-204, 1, 180] });
  }),
];
