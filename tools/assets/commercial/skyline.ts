// Low-detail background buildings: a silhouette, a colour, and windows that light up at night.
import { paneOf, plate } from '../buildings/glass.ts';
import { around, deck, moulding, plan } from '../buildings/plan.ts';
import { sideOf } from '../buildings/storeys.ts';
import { circle, cutRectangle, type Point2 } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { lathe } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';

/**
 * One vertical block of a building. Stacked blocks repeat the height by hand: the `from` of an
 * upper block has to equal the `to` of the one beneath it, or a gap or overlap appears.
 */
interface Tier {
  readonly plan: readonly Point2[];
  readonly from?: number;
  readonly to: number;
  readonly color: ColorName;
  /** Window columns on each wall; none by default. */
  readonly columns?: number;
  /** Glazed fraction of a wall, horizontally and vertically. */
  readonly glass?: readonly [across: number, up: number];
  /** Number of separately lit sections on every second storey of a wall. */
  readonly lights?: number;
  /** The side without windows. */
  readonly blank?: ReturnType<typeof sideOf>;
}

/** Lower than real storeys, since the city enlarges these models up to 1.8 times. */
const STOREY_METRES = 2.8;

/**
 * A storey's windows are one strip of glass behind full-height piers. The layers are well apart to prevent z-fighting
 * at long range.
 */
function tier(
  shape: Shape,
  { plan: outline, from = 0, to, color, columns = 0, glass = [0.6, 0.55], lights = 1, blank }: Tier,
): void {
  const height = to - from;
  // Without columns there are no rows either, so the infinite bay and storey sizes computed below
  // are not used by any loop.
  const rows = columns > 0 ? Math.round(height / STOREY_METRES) : 0;
  // Wall heights are local to the block, so -from is ground level. The gradient therefore
  // continues up a stacked building: a block from 18 to 30 begins 60% of the way through it.
  const wall = lit(color, -from, height, 0.8, 1);
  around(shape, outline, from, (width, facing) => {
    plate(shape, [-width / 2, 0], [width / 2, height], 0, wall);
    if (sideOf(facing) === blank) return;
    const [bay, storey] = [width / columns, (height * 0.97) / rows];
    const pier = (bay * (1 - glass[0])) / 2;
    // Converts a fraction of the wall to an x on a column boundary, so that lit sections meet
    // behind a pier. At the wall's ends it moves in by half a gap instead. For a 12 m wall with 5
    // columns and 0.6 glass, the fractions 0, 0.5 and 1 give -5.52, 1.2 and 5.52: sections of
    // three and two columns.
    const edge = (part: number) => {
      const column = Math.round(part * columns);
      return column * bay - width / 2 + (column === 0 ? pier : column === columns ? -pier : 0);
    };
    for (let row = 0; row < rows; row++) {
      // Glass is centred at 0.6 of the storey. The default 0.55 spans 0.325 to 0.875; a fraction
      // above 0.8 would run into the storey above.
      const [y0, y1] = [(row + 0.6 - glass[1] / 2) * storey, (row + 0.6 + glass[1] / 2) * storey];
      const sections = row % 2 === 0 ? 1 : lights;
      for (let i = 0; i < sections; i++)
        plate(shape, [edge(i / sections), y0], [edge((i + 1) / sections), y1], 0.3, paneOf(shape, y0, y1));
    }
    // These piers stand in front of the glass and cut the strip into columns. They begin at 0.2 of
    // a storey, the lowest point that glass of the largest fitting fraction, 0.8, can reach. The
    // outer ends need none because `edge` already insets the glass.
    for (let i = 1; i < columns; i++) {
      const x = i * bay - width / 2;
      plate(shape, [x - pier, storey * 0.2], [x + pier, height], 0.6, wall);
    }
  });
  deck(shape, outline, to, 'gravel');
}

type Top = (shape: Shape) => void;

/**
 * Nothing is drawn until the returned model is called with a shape. The top comes last and carries
 * its own absolute height, which must match the `to` of the block it stands on.
 */
const tiers =
  (list: readonly Tier[], top?: Top): DrawModel =>
  (shape) => {
    for (const part of list) tier(shape, part);
    top?.(shape);
  };

/** A roof that slopes inward from a plan outline. */
const slopes =
  (outline: readonly Point2[], y: number, rise: number, lean: number, color: ColorName): Top =>
  (shape) => {
    // A negative offset moves the outline inward, so `lean` must stay below half the shorter side
    // or the edges cross. An 11 m square with a lean of 4.4 narrows to 2.2 m.
    moulding(
      shape,
      outline,
      y,
      [
        [0, 0],
        [-lean, rise],
      ],
      lit(color, y, y + rise, 0.8, 1),
    );
  };

const mast =
  (x: number, y: number, z: number, height: number): Top =>
  (shape) =>
    lathe(
      shape,
      [x, y, z],
      [
        [0.35, 0],
        [0, height],
      ],
      3,
      'steel',
      { facets: true },
    );

/**
 * In this table a box is a flat footprint: width, depth and an optional centre, not a solid.
 */
const box = plan;

/**
 * Heights are absolute, so changing a `to` also means changing the `from` above it and the y of
 * any roof or mast. In `d`, full-width glass leaves no piers and the bands run unbroken round the
 * drum. In `f`, the blank left wall is the one against the taller slab.
 */
export const SKYLINE: Readonly<Record<string, DrawModel>> = {
  a: tiers([{ plan: box(12, 10), to: 30, color: 'cream', columns: 5, lights: 2 }]),
  b: tiers([
    { plan: box(13, 12), to: 18, color: 'sand', columns: 5, lights: 2 },
    { plan: box(9, 8.5), from: 18, to: 30, color: 'sand', columns: 4 },
    { plan: box(5, 5), from: 30, to: 37, color: 'stone' },
  ]),
  c: tiers(
    [{ plan: box(11, 11), to: 26, color: 'brick', columns: 5, lights: 2 }],
    slopes(box(11, 11), 26, 5, 4.4, 'copper'),
  ),
  d: tiers(
    [{ plan: circle(6, 7, 0.5), to: 34, color: 'white', columns: 1, glass: [1, 0.5] }],
    mast(0, 34, 0, 9),
  ),
  e: tiers(
    [{ plan: box(9, 14), to: 15, color: 'rose', columns: 6, lights: 3 }],
    slopes(box(9, 14), 15, 4, 4.2, 'tile'),
  ),
  f: tiers([
    { plan: box(7, 10, -3.5, 0), to: 38, color: 'slate', columns: 2, glass: [0.9, 0.7] },
    { plan: box(7, 10, 3.5, 1), to: 25, color: 'white', columns: 2, blank: 'left' },
  ]),
  g: tiers(
    [
      {
        plan: cutRectangle(12, 12, 3),
        to: 28,
        color: 'ochre',
        columns: 1,
        glass: [0.7, 0.6],
        blank: 'corner',
      },
      { plan: cutRectangle(8, 8, 2), from: 28, to: 33, color: 'cream' },
    ],
    slopes(cutRectangle(8, 8, 2), 33, 4, 3.6, 'slate'),
  ),
  h: tiers([
    { plan: box(14, 9), to: 12, color: 'brickDark', columns: 6, lights: 3 },
    { plan: box(6, 7, -3, 0), from: 12, to: 20, color: 'stone', columns: 3 },
  ]),
  i: tiers(
    [{ plan: box(10, 10), to: 42, color: 'denim', columns: 4, glass: [0.92, 0.78] }],
    mast(2, 42, 2, 8),
  ),
  j: tiers([
    { plan: box(15, 10), to: 10, color: 'sage', columns: 6, lights: 2 },
    { plan: box(10, 8, 1.5, 0), from: 10, to: 22, color: 'white', columns: 3, glass: [0.9, 0.45] },
  ]),
  k: tiers(
    [
      { plan: box(9, 9), to: 24, color: 'clay', columns: 4 },
      { plan: box(6.5, 6.5), from: 24, to: 33, color: 'clay', columns: 3 },
    ],
    slopes(box(6.5, 6.5), 33, 7, 3.1, 'copper'),
  ),
  l: tiers(
    [{ plan: box(12, 9), to: 20, color: 'mist', columns: 3, glass: [0.94, 0.45], lights: 2 }],
    (shape) => {
      lathe(
        shape,
        [2, 20, 0],
        [
          [1.7, 0],
          [1.7, 3.6],
          [0, 5],
        ],
        6,
        'timber',
        { facets: true },
      );
    },
  ),
  m: tiers(
    [
      { plan: box(11, 9), to: 33, color: 'plum', columns: 4 },
      { plan: box(7, 5), from: 33, to: 36, color: 'stone' },
    ],
    mast(-2, 36, 0, 7),
  ),
  'wide-a': tiers([
    { plan: box(26, 10), to: 17, color: 'white', columns: 5, glass: [0.94, 0.45], lights: 3 },
    { plan: box(9, 6, 5, 0), from: 17, to: 20.5, color: 'slate' },
  ]),
  'wide-b': tiers([
    { plan: box(24, 11), to: 9, color: 'brick', columns: 6, lights: 2 },
    { plan: box(8, 9, -7, 0), from: 9, to: 24, color: 'brick', columns: 3 },
    { plan: box(7, 8, 6, 0), from: 9, to: 17, color: 'stone', columns: 3 },
  ]),
};
