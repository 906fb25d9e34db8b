// The building kit from eye height: a house, its rooms and the loose parts, by day and at night.
import type { Vector3Tuple } from '#core/vector.ts';
import { HOUSE, mapPieces, type PlacedPiece } from '#testing/pieceHouse.ts';
import { browserPlayer } from '#testing/sandbox/browserPlayer.ts';
import { clickAt } from '#testing/sandbox/builds.ts';
import { gameView } from '../gameView.ts';

const PARTS: readonly PlacedPiece[] = [
  ['board', [-6, 0, 6]],
  ['board-short', [-6, 0, 5.5]],
  ['beam', [-6, 0, 5]],
  ['beam-short', [-6, 0, 4.4]],
  ['beam-steel', [-6, 0, 3.8]],
  ['panel', [-8.8, 0, 6]],
  ['panel-steel', [-8.8, 0, 4]],
  ['panel-large', [-8.8, 0, 2]],
  ['wheel', [-6.6, 0, 2.6], 1],
  ['wheel-wagon', [-5.4, 0, 2.6], 1],
  ['wall-narrow', [-12, 0, 6]],
  ['wall-low', [-12, 0, 3]],
  ['door', [-10.5, 0, 0]],
  ['post', [-13.5, 0, 0]],
];

const CAMERAS = {
  'The front': { from: [2.5, 1.7, 13], to: [1.5, 3, 3] },
  'The garden': { from: [11, 1.7, 9.5], to: [3, 2.5, 2] },
  'The back': { from: [-7, 1.7, -7], to: [1, 3.2, 1] },
  Parts: { from: [-7.5, 1.7, 9], to: [-7.5, 0.3, 3.6] },
  'Low and narrow': { from: [-9.5, 1.7, 8.5], to: [-12.2, 1, 2] },
  Furniture: { from: [3.9, 1.7, 3], to: [2.2, 0.9, -0.6] },
  'The ground floor': { from: [3.9, 1.85, 3.9], to: [0, 1.2, 0] },
  'The stairs': { from: [0.9, 1.85, 3.8], to: [-0.8, 1.9, 0] },
  'The upper floor': { from: [0.6, 4.85, 3.9], to: [3.4, 3.9, -0.6] },
  'Under the roof': { from: [4, 4.85, -0.9], to: [-0.7, 5.6, 3.4] },
} as const;

const view = (name: string, hour: number) =>
  gameView(
    name,
    { columns: 2, mapData: { objects: mapPieces([...HOUSE, ...PARTS]) } },
    async (game, capture) => {
      await game.evaluate(({ world }, at) => world.daylight.start(at), hour);
      await game.step(0.2);
      for (const [label, { from, to }] of Object.entries(CAMERAS)) {
        await capture(label, { from: [...from], to: [...to] });
      }
    },
  );

/** Builds a hut in Free Mode with mouse and keys, as a player does. */
const inFreeMode = gameView(
  'pieces-sandbox',
  { mode: 'sandbox', preferences: { sensitivity: 3 } },
  async (game, capture) => {
    const player = browserPlayer(game);
    const build = async (
      [piece, label]: readonly [string, string],
      [x, z]: readonly [number, number],
      at: Vector3Tuple,
    ) => {
      await game.evaluate(({ player }, spot) => player.placeOnGround(spot), { x, y: 0, z });
      await player.select(`object:fixtures.${piece}`, label);
      await clickAt(player, at);
    };
    await build(['floor', 'Floor'], [0, 0], [0.4, 0, -6.3]);
    await build(['wall-door', 'doorway'], [0, 0], [0.3, 0.2, -4.7]);
    await player.select('object:fixtures.wall-window', 'window');
    await game.evaluate(({ player }) => player.placeOnGround({ x: -6, y: 0, z: -3 }));
    await player.aim([-1.3, 0.2, -6.2]);
    await capture('Placing a wall');
    await player.click();
    await build(['wall', 'Wall'], [7, -6], [1.3, 0.2, -5.8]);
    await build(['wall', 'Wall'], [0, -13], [0.2, 0.2, -7.3]);
    await build(['floor', 'Floor'], [0, -6], [0, 2.5, -7.4]);
    await build(['stairs', 'Stairs'], [2.3, 0], [2.3, 0, -5.2]);
    await build(['lamp-floor', 'Floor lamp'], [0, -2], [0.6, 0.2, -6.8]);
    await build(['chair', 'Chair'], [0, -2], [-0.4, 0.2, -6.4]);
    await player.wait(1);
    await capture('A hut', { from: [5, 1.7, 1.5], to: [0.5, 1.6, -6] });
    await capture('Its room', { from: [0, 1.8, -4.2], to: [0, 1, -7] });
    await game.evaluate(({ world }) => world.daylight.start(22));
    await player.wait(0.2);
    await capture('Its room at night', { from: [0, 1.8, -4.2], to: [0, 1, -7] });
    await capture('The hut at night', { from: [5, 1.7, 1.5], to: [0.5, 1.6, -6] });
    await game.hold('Tab');
    await game.page.locator('#spawn-menu [name="search"]').fill('wall');
    await game.page.waitForTimeout(15_000);
    await capture('Searching');
  },
);

export default [view('pieces-day', 15), view('pieces-night', 22), inFreeMode];
