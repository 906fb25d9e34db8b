// Where the café's guests sit.
import type { Vector3Tuple } from '#core/vector.ts';
import { plate } from '../../buildings/glass.ts';
import { canopy } from '../../commercial/parasols.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { box, lathe, repeat, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

/**
 * Draws the café's seats and tables, from a single stool to a bench with pictures. The chair,
 * table, coffee and picture helpers are shared building blocks: a model opens a frame, draws a
 * table in it and sets cups at the height of its top. That height is passed by hand, so a table
 * and its cups must change together. Because a whole table is drawn in its caller's frame, the
 * overturned ones are the same table under a pitched frame.
 */
const SEAT = 0.46;

/** A metal chair; people sit on it facing +Z. */
function chair(shape: Shape, at: Vector3Tuple, yaw: number, color: ColorName = 'teal'): void {
  const half = 0.19;
  shape.within({ at, yaw }, () => {
    for (const x of [-half, half]) {
      rod(shape, [x, 0, half + 0.02], [x * 0.9, SEAT, half - 0.03], 0.016, 4, 'rubber');
      // The rear legs run on past the seat to 0.88 and carry the back.
      rod(shape, [x, 0, -half - 0.05], [x * 0.95, 0.88, -half - 0.03], 0.016, 4, 'rubber');
    }
    box(shape, [0, SEAT - 0.02, 0], [0.42, 0.04, 0.42], color);
    box(shape, [0, 0.66, -half - 0.035], [0.4, 0.24, 0.03], color);
  });
}

/** A bar stool. */
export const stool: DrawModel = (shape) => {
  const seat: readonly Point2[] = [
    [0, 0.7],
    [0.17, 0.71],
    [0.17, 0.76],
    [0, 0.77],
  ];
  const foot: readonly Point2[] = [
    [0.17, 0],
    [0.15, 0.04],
    [0, 0.05],
  ];
  lathe(shape, [0, 0, 0], seat, 8, 'ochre', { facets: true });
  // The ends are inside the foot and the seat, so no gap shows.
  rod(shape, [0, 0.03, 0], [0, 0.71, 0], 0.025, 5, 'rubber');
  lathe(shape, [0, 0, 0], foot, 8, 'rubber', { facets: true });
};

/** A round top on one leg. */
function table(shape: Shape, { height, radius }: { height: number; radius: number }): void {
  const top: readonly Point2[] = [
    [0, height - 0.06],
    [radius - 0.02, height - 0.06],
    [radius, height - 0.05],
    [radius, height],
    [0, height],
  ];
  lathe(shape, [0, 0, 0], top, 14, 'trim', { facets: true });
  // A band 0.01 outside the top and slightly lower than its upper face, which keeps the two from
  // sharing a plane.
  const edge: readonly Point2[] = [
    [radius - 0.01, height - 0.055],
    [radius + 0.01, height - 0.055],
    [radius + 0.01, height - 0.005],
    [radius - 0.01, height - 0.005],
  ];
  lathe(shape, [0, 0, 0], edge, 14, 'ochre', { facets: true });
  rod(shape, [0, 0.03, 0], [0, height - 0.05, 0], 0.04, 6, 'rubber');
  // The feet of the cross reach 0.65 of the radius, so they stay under the top.
  const foot = 1.3 * radius;
  box(shape, [0, 0, 0], [foot, 0.05, 0.07], 'slateDark');
  box(shape, [0, 0, 0], [0.07, 0.05, foot], 'slateDark');
}

/** A cup on a saucer. */
function coffee(shape: Shape, at: Vector3Tuple): void {
  // Starts a little above the given height, so the saucer does not merge with the table.
  const saucer: readonly Point2[] = [
    [0.03, 0.012],
    [0.085, 0.015],
    [0, 0.014],
  ];
  const cup: readonly Point2[] = [
    [0.03, 0.01],
    [0.05, 0.08],
    [0, 0.07],
  ];
  lathe(shape, at, saucer, 7, 'white');
  lathe(shape, at, cup, 6, 'white');
}

/** An upholstered bench, its back to a wall with pictures, and tables in front of it. */
export const bench: DrawModel = (shape) => {
  const [length, depth] = [3.5, 1.7];
  // The depth includes the tables and chairs; bench, cushions and pictures are measured from this
  // plane.
  const wall = -depth / 2;
  box(shape, [0, 0, wall + 0.28], [length - 0.06, 0.3, 0.5], 'timberDark');
  // Steps of 0.7 and cushions of 0.685 leave a seam of 0.015.
  repeat(5, -length / 2 + 0.35, length / 2 - 0.35, (x) => {
    box(shape, [x, 0.3, wall + 0.31], [0.685, 0.17, 0.58], 'rust', { bevel: 0.03 });
    // Pitched around its lower edge, the top moves back by about 0.034 and ends barely in front of
    // the wall. More tilt would push it through. The lower edge sinks 0.01 into the seat.
    shape.within({ at: [x, 0.46, wall + 0.1], pitch: -0.06 }, () =>
      box(shape, [0, 0, 0], [0.685, 0.56, 0.13], lit('rust', 0, 0.56, 0.75, 1), { bevel: 0.03 }),
    );
  });
  box(shape, [0, 1.02, wall + 0.06], [length, 0.05, 0.12], 'timberDark');
  for (const x of [-0.95, 0.85]) {
    shape.within({ at: [x, 0, 0.12] }, () => {
      table(shape, { height: 0.75, radius: 0.34 });
      coffee(shape, [0.1, 0.75, -0.12]);
      coffee(shape, [-0.08, 0.75, 0.14]);
    });
  }
  // A chair faces +Z, so about half a turn makes it look at the bench.
  chair(shape, [-0.9, 0, 0.6], Math.PI + 0.2);
  chair(shape, [1.05, 0, 0.62], Math.PI - 0.5);
  for (const [x, width, color] of [
    [-1.1, 0.6, 'orange'],
    [-0.2, 0.8, 'mist'],
    [0.85, 0.7, 'yellow'],
  ] as const)
    picture(shape, [x, 1.42, wall], width, color);
};

/** A cup against a coloured ground. */
function picture(shape: Shape, at: Vector3Tuple, width: number, color: ColorName): void {
  const height = 0.78;
  shape.within({ at }, () => {
    box(shape, [0, 0, 0.015], [width, height, 0.03], 'rubber', { without: ['back'] });
    // Ground and cup lie at 0.034 and 0.038, in front of the frame at 0.03.
    plate(shape, [0.04 - width / 2, 0.04], [width / 2 - 0.04, height - 0.04], 0.034, color);
    plate(shape, [-0.13, 0.28], [0.13, 0.46], 0.038, 'white');
    plate(shape, [0.13, 0.33], [0.19, 0.42], 0.038, 'white');
    plate(shape, [-0.2, 0.23], [0.2, 0.26], 0.038, 'white');
  });
}

/** Two tables that somebody has turned over to hide behind, and a chair. Their tops face the back. */
export const overturnedTables: DrawModel = (shape) => {
  const size = { height: 0.72, radius: 0.52 };
  // The pitch lays the leg along z: the top lands at z and the foot at z + 0.72, in front of it.
  // Raising the axis by the radius sets the rim on the ground.
  for (const [x, z, yaw] of [
    [-0.52, -0.3, 0.1],
    [0.52, -0.36, -0.14],
  ] as const)
    shape.within({ at: [x, size.radius, z + size.height], yaw, pitch: -Math.PI / 2 }, () =>
      table(shape, size),
    );
  // Lies on its side; 0.2 is about half the seat's width.
  shape.within({ at: [0.06, 0.2, 0.1], yaw: 0.5, roll: Math.PI / 2 }, () => chair(shape, [0, 0, 0], 0));
};

/** A high table around a parasol, with a solid foot. */
export const parasolTable: DrawModel = (shape) => {
  const height = 1.05;
  // A bare wall without ends: the ground and the table top close it.
  const foot: readonly Point2[] = [
    [0.42, 0],
    [0.42, height - 0.06],
  ];
  lathe(shape, [0, 0, 0], foot, 12, lit('timber', 0, height, 0.6, 0.95), { facets: true });
  const hoop: readonly Point2[] = [
    [0.435, 0],
    [0.435, 0.08],
    [0.4, 0.08],
  ];
  for (const y of [0.02, height - 0.16]) lathe(shape, [0, y, 0], hoop, 12, 'rubber', { facets: true });
  // Starts at 0.4, inside the foot's radius of 0.42, so no gap opens between them.
  const top: readonly Point2[] = [
    [0.4, height - 0.06],
    [0.62, height - 0.06],
    [0.62, height],
    [0, height],
  ];
  lathe(shape, [0, 0, 0], top, 14, 'trim', { facets: true });
  // The pole ends at 2.95, the upper of the two heights given to the canopy; keep them equal.
  rod(shape, [0, height, 0], [0, 2.95, 0], 0.035, 6, 'timberDark');
  canopy(shape, 8, 1.55, [2.35, 2.95], ['teal', 'cream']);
  // The cups stand 0.40 to 0.43 from the middle, clear of the pole and inside the edge at 0.62.
  coffee(shape, [0.35, height, 0.2]);
  coffee(shape, [-0.2, height, 0.38]);
  coffee(shape, [-0.3, height, -0.3]);
};
