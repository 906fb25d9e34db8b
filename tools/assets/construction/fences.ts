/*
 * Draws two barriers 3 m long and collects their collision apart from what is seen: the picket
 * fence is solid as one block, the railing only at its rails and posts.
 */
import type { Point2 } from '../geometry/outline.ts';
import { lit } from '../geometry/shape.ts';
import { box, extrude, repeat } from '../geometry/solids.ts';
import type { Piece, PieceBuilder } from './piece.ts';

const LENGTH = 3;

/** As high as the garden gate, and as white. */
function picketFence(piece: PieceBuilder): void {
  const { shape } = piece;
  const height = 1.1;
  repeat(15, -1.4, 1.4, (x) => {
    const picket: readonly Point2[] = [
      [x - 0.045, 0.06],
      [x + 0.045, 0.06],
      [x + 0.045, height - 0.07],
      [x, height],
      [x - 0.045, height - 0.07],
    ];
    extrude(shape, picket, 0.015, 0.045, 'trim');
  });
  // Their front at z = 0.015 is where the backs of the pickets start.
  for (const y of [0.22, 0.76]) box(shape, [0, y, -0.01], [LENGTH, 0.09, 0.05], 'white');
  for (const x of [-1.45, 0, 1.45]) {
    box(shape, [x, 0, -0.01], [0.1, height - 0.04, 0.1], lit('white', 0, height, 0.85, 1), { bevel: 0.012 });
  }
  piece.solid([0, 0, 0], [LENGTH, height, 0.1]);
}

function railing(piece: PieceBuilder): void {
  const height = 1;
  piece.part([0, height - 0.06, 0], [LENGTH, 0.06, 0.09], 'timber', { bevel: 0.012 });
  piece.part([0, 0.1, 0], [LENGTH, 0.04, 0.05], 'iron');
  for (const x of [-1.47, 0, 1.47]) piece.part([x, 0, 0], [0.05, height - 0.06, 0.05], 'iron');
  // Drawn but not solid, so collision leaves the railing open between its rails. Each bar runs
  // from 0.14 to 0.94, between lower rail and handrail, which cover the omitted ends.
  repeat(24, -1.36, 1.36, (x) =>
    box(piece.shape, [x, 0.14, 0], [0.018, height - 0.2, 0.018], 'iron', { without: ['top', 'bottom'] }),
  );
}

export const FENCES = {
  fence: { label: 'Picket fence', category: 'Structure', size: [3, 1.1, 0.1], snap: 1.5, draw: picketFence },
  railing: { label: 'Railing', category: 'Structure', size: [3, 1, 0.09], snap: 0.75, draw: railing },
} satisfies Record<string, Piece>;
