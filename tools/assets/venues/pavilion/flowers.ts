// Geraniums in boxes, troughs and urns.
import type { Vector3Tuple } from '#core/vector.ts';
import { blobFaces } from '../../geometry/blob.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Paint, type Shape } from '../../geometry/shape.ts';
import { box, lathe } from '../../geometry/solids.ts';
import type { ColorName } from '../../palette/colors.ts';

/**
 * Pink and red stand here twice, so each is drawn for about a third of the blossoms, the other two
 * for a sixth.
 */
const BLOSSOMS: readonly ColorName[] = ['pink', 'red', 'pink', 'blossom', 'red', 'white'];

/** Seen from above and from all sides. */
function blossom(shape: Shape, at: Vector3Tuple, radius: number): void {
  const color = BLOSSOMS[Math.floor(shape.random() * BLOSSOMS.length)] ?? 'pink';
  const petals: readonly Point2[] = [
    [0, -0.6 * radius],
    [radius, 0],
    [0, 0.5 * radius],
  ];
  lathe(shape, at, petals, 3, color, { facets: true });
}

/** Leaves and blossoms along x, in a trough of `width` by `depth`, whose rim is at `at`. */
export function flowers(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, depth]: readonly [width: number, depth: number],
  height = 0.17,
): void {
  // Pieces of about 0.4 m, but at least two, so that a fuller ring stands between the smaller
  // ends. A width of 1.66 gives 4.
  const parts = Math.max(2, Math.round(width / 0.4));
  /** Across the trough, from front to back, as parts of its half depth and of the height. */
  const section: readonly Point2[] = [
    [1.05, -0.15],
    [1.15, 0.5],
    [0, 1.05],
    [-1.15, 0.5],
    [-1.05, -0.15],
  ];
  const rings = Array.from({ length: parts + 1 }, (_, n): readonly Vector3Tuple[] => {
    // The ends get a size from 0.6 to 0.9, the rings between them 0.85 to 1.15, so the row is
    // uneven and tapers off.
    const size = (n === 0 || n === parts ? 0.6 : 0.85) + 0.3 * shape.random();
    const along = x + width * (n / parts - 0.5);
    // Points below the rim ignore `size` in their height, which keeps the lower edge level along
    // the whole trough.
    return section.map(
      ([out, up]): Vector3Tuple => [
        along,
        y + up * height * (up > 0 ? size : 1),
        z + (out * depth * size) / 2,
      ],
    );
  });
  // `slice(1)` shifts the index, so `rings[n]` is the ring before `ring`. The last point of the
  // section is not joined to the first, which leaves the underside open.
  rings.slice(1).forEach((ring, n) => {
    const before = rings[n] ?? ring;
    const green = lit('leaf', y, y + height, 0.6, 0.85 + 0.15 * shape.random());
    for (let side = 1; side < section.length; side++) {
      const [a, b, c, d] = [before[side - 1], ring[side - 1], ring[side], before[side]];
      // Twisted, so two triangles.
      if (!a || !b || !c || !d) continue;
      shape.face([a, b, c], green);
      shape.face([a, c, d], green);
    }
  });
  const ends = lit('leaf', y, y + height, 0.6, 0.9);
  shape.face(rings[0] ?? [], ends);
  // This end faces the other way, so its corners must run in the opposite order.
  shape.face(rings.at(-1)?.toReversed() ?? [], ends);
  const count = Math.round(width * 7);
  for (let n = 0; n < count; n++) {
    const across = Math.sin(n * 2.4);
    // Each blossom stays within the middle 0.6 of its own slot, so chance can't swap or bunch
    // them. The 0.08 keeps 4 cm free at either end.
    const along = ((n + 0.2 + 0.6 * shape.random()) / count - 0.5) * (width - 0.08);
    // Follows the rounded leaves: 1.18 of the height in the middle, 0.58 at the outermost. There
    // the blossoms hang over the edge, as 0.68 of the depth is more than half of it.
    const up = height * (1.18 - 0.6 * across * across);
    blossom(shape, [x + along, y + up, z + 0.68 * across * depth], 0.06 + 0.03 * shape.random());
  }
}

/** A white flower box of 1.7 m, its back to a wall. */
export function flowerBox(shape: Shape, at: Vector3Tuple): void {
  const [width, height, depth] = [1.7, 0.24, 0.26];
  shape.within({ at }, () => {
    box(shape, [0, 0, depth / 2], [width, height, depth], 'trim', { without: ['back'] });
    for (const x of [-0.6, 0.6])
      box(shape, [x, -0.05, depth / 2], [0.05, height + 0.06, depth + 0.03], 'ochre', {
        without: ['back', 'top'],
      });
    flowers(shape, [0, height, depth / 2], [width - 0.04, depth]);
  });
}

/** An urn with flowers, its foot at `at`. */
export function urn(shape: Shape, at: Vector3Tuple, paint: Paint): void {
  // The last point lies 2 cm below the rim and on the axis, which closes the urn with a shallow
  // hollow.
  const profile: readonly Point2[] = [
    [0.17, 0],
    [0.17, 0.05],
    [0.07, 0.12],
    [0.09, 0.18],
    [0.25, 0.34],
    [0.24, 0.46],
    [0.31, 0.52],
    [0, 0.5],
  ];
  shape.within({ at }, () => {
    lathe(shape, [0, 0, 0], profile, 8, paint);
    const leaves = { at: [0, 0.6, 0] as Vector3Tuple, size: [0.3, 0.2, 0.3] as Vector3Tuple, detail: 0 };
    for (const { corners } of blobFaces([leaves], 0.15, shape.random))
      shape.face(corners, lit('leaf', 0.45, 0.8, 0.65, 1));
    for (let n = 0; n < 11; n++) {
      // Steps of 2.4 radians, about 137.5 degrees, and the square root spread the blossoms evenly
      // over a disc. `out` runs from 0.21 to 0.98, so the root in the next line never gets a
      // negative number.
      const [angle, out] = [n * 2.4, Math.sqrt((n + 0.5) / 11)];
      const up = 0.58 + 0.22 * Math.sqrt(1 - out * out);
      blossom(shape, [0.31 * out * Math.sin(angle), up, 0.31 * out * Math.cos(angle)], 0.07);
    }
  });
}
