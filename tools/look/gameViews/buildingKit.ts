// The building kit from eye height: a house, its rooms and the loose parts, by day and at night.
import { HOUSE, mapPieces, type PlacedPiece } from '#testing/pieceHouse.ts';
import { browserPlayer } from '#testing/sandbox/browserPlayer.ts';
import { buildHouse } from '#testing/sandbox/house.ts';
import { gameView } from '../gameView.ts';

/**
 * These stand at negative x, in front of the three cameras that look that way: "Parts", "Low and
 * narrow" and "The back". Moving a piece means checking those frames, as nothing ties the two
 * tables together.
 */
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

/**
 * Each key becomes the caption of its picture, and the order here is the order on the sheet. Ten
 * entries in two columns give five rows.
 */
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

/**
 * The house and the loose parts go into one map, so a single game serves all ten cameras and only
 * the hour differs between views.
 */
const view = (name: string, hour: number) =>
  gameView(
    name,
    { columns: 2, mapData: { objects: mapPieces([...HOUSE, ...PARTS]) } },
    async (game, capture) => {
      // The hour travels as an argument because the function runs in the page, where variables of
      // this Node module do not exist.
      await game.evaluate(({ world }, at) => world.daylight.start(at), hour);
      await game.step(0.2);
      for (const [label, { from, to }] of Object.entries(CAMERAS)) {
        // The spreads turn the readonly tuples made by `as const` into fresh arrays.
        await capture(label, { from: [...from], to: [...to] });
      }
    },
  );

/** Builds a house in Free Mode with mouse and keys, as a player does. */
const inFreeMode = gameView(
  'pieces-sandbox',
  { mode: 'sandbox', preferences: { sensitivity: 3 } },
  async (game, capture) => {
    const player = browserPlayer(game);
    // Only the builder gets the `preview` that does nothing; the steps below go on with the
    // unchanged player.
    await buildHouse({ ...player, preview: () => undefined });
    await player.standAt(0.3, 9);
    await player.select('object:fixtures.lamp-wall', 'Wall lamp');
    await player.aim([-1.1, 1.9, 4.6]);
    // Without a camera the picture shows the player's own view, which the aim above has just set.
    // The pictures that follow name their own cameras.
    await capture('Placing a lamp');
    await capture('The front', { from: [6, 1.7, 12], to: [0, 3.4, 2] });
    await capture('The side without an upper floor', { from: [-8, 1.7, 8], to: [0, 3.6, 1] });
    await capture('The back', { from: [6, 1.7, -8], to: [0, 3.6, 1] });
    await capture('The stairs', { from: [0.9, 1.8, 4], to: [-0.8, 1.9, 0] });
    await capture('The upper floor', { from: [0.9, 4.8, 4], to: [-0.6, 4, -1] });
    await game.evaluate(({ world }) => world.daylight.start(22));
    await player.wait(0.2);
    await capture('At night', { from: [5, 1.7, 11], to: [0.3, 2.6, 3] });
    await game.hold('Tab');
    await game.page.locator('#spawn-menu [name="search"]').fill('wall');
    // This waits 15 seconds of real time, where the other pauses go through the player or the
    // game's own steps. The search text must be in place first, since the picture shows its
    // results.
    await game.page.waitForTimeout(15_000);
    await capture('Searching');
  },
);

export default [view('pieces-day', 15), view('pieces-night', 22), inFreeMode];
