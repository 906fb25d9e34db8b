/*
 * Draws a pine, a bush and a boulder from a few coarse shapes: stacked cones, a crown built like
 * those of the suburban trees, and blobs whose corners are moved before they become faces.
 */
import { blobFaces } from '../geometry/blob.ts';
import { lit } from '../geometry/shape.ts';
import { lathe, repeat, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import { crown, GREEN } from '../suburban/trees.ts';

const pine: DrawModel = (shape) => {
  rod(shape, [0, 0, 0], [0, 2.6, 0], [0.26, 0.16], 6, lit('bark', 0, 2));
  // Tiers are 1.1 apart and 2 high, so each one hides the tip of the one below; the lowest also
  // hides the trunk's end at 2.6.
  repeat(5, 2.2, 6.6, (y, tier) => {
    const radius = 1.9 - tier * 0.3;
    // Turned by one radian per tier, so that the edges of the nine-sided cones don't line up.
    shape.within({ at: [0, y, 0], yaw: tier }, () =>
      lathe(
        shape,
        [0, 0, 0],
        [
          [0, 0.2],
          [radius, 0],
          [radius * 0.45, 0.95],
          [0, 2],
        ],
        9,
        lit('pine', 0, 2, 1, 0.6),
        { facets: true },
      ),
    );
  });
};

const bush: DrawModel = (shape) =>
  crown(
    shape,
    [
      { at: [0, 0.65, 0], size: [0.7, 0.65, 0.7], detail: 1 },
      { at: [0.5, 0.42, 0.2], size: [0.5, 0.44, 0.5], detail: 1 },
      { at: [-0.45, 0.45, 0.15], size: [0.55, 0.47, 0.5], detail: 1 },
    ],
    GREEN,
  );

const boulder: DrawModel = (shape) => {
  const blobs = [
    { at: [0, 0.4, 0], size: [1.05, 0.9, 0.85], detail: 1 },
    { at: [0.85, 0.15, 0.4], size: [0.6, 0.5, 0.55], detail: 0 },
  ] as const;
  for (const { corners } of blobFaces(blobs, 0.14, shape.random)) {
    // Flattened below, so that it rests on the ground.
    shape.face(
      corners.map(([x, y, z]) => [x, Math.max(0, y), z]),
      lit('stoneDark', 0, 1.3, 0.65),
    );
  }
};

export const NATURE: Readonly<Record<string, DrawModel>> = { pine, bush, boulder };
