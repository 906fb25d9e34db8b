// Rowing boats and canoes, built of planks.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../../geometry/outline.ts';
import type { Shape } from '../../geometry/shape.ts';
import { beam, box, lathe, rod } from '../../geometry/solids.ts';
import type { ColorName } from '../../palette/colors.ts';

/** Where a section stands from stern (−1) to bow (1), its width, and the heights of its keel and of its gunwale. */
type Section = readonly [along: number, width: number, keel: number, gunwale: number];

interface Lines {
  readonly sections: readonly Section[];
  /** Where people sit. */
  readonly seats: readonly number[];
}

const ROWING_BOAT: Lines = {
  sections: [
    [-1, 0.62, 0.12, 1.04],
    [-0.55, 0.94, 0.02, 0.98],
    [0, 1, 0, 0.96],
    [0.5, 0.82, 0.02, 1],
    [0.84, 0.4, 0.1, 1.14],
    [1, 0.03, 0.3, 1.26],
  ],
  seats: [-0.72, -0.12, 0.42],
};
const CANOE: Lines = {
  sections: [
    [-1, 0.03, 0.35, 1.35],
    [-0.8, 0.42, 0.06, 1.1],
    [-0.35, 0.95, 0, 0.95],
    [0.35, 0.95, 0, 0.95],
    [0.8, 0.42, 0.06, 1.1],
    [1, 0.03, 0.35, 1.35],
  ],
  seats: [-0.5, 0.45],
};

/** From the keel to the gunwale: parts of the half width and of the height. */
const KEEL: Point2 = [0, 0];
const GUNWALE: Point2 = [1, 1];
const PLANKS: readonly Point2[] = [KEEL, [0.56, 0.1], [0.88, 0.46], GUNWALE];

export interface BoatPaint {
  /** The planks from the keel up. */
  readonly hull: readonly [ColorName, ColorName, ColorName];
  readonly rim: ColorName;
}

const SIDES = [1, -1] as const;

/** A boat along x, its bow at +X, its keel at height 0. `size` is its length, its depth and its width. */
function boat(
  shape: Shape,
  { sections, seats }: Lines,
  [length, depth, width]: Vector3Tuple,
  { hull, rim }: BoatPaint,
): void {
  const corner = ([along, wide, keel, gunwale]: Section, [out, up]: Point2, side: number): Vector3Tuple => [
    (along * length) / 2,
    depth * (keel + up * (gunwale - keel)),
    (side * out * wide * width) / 2,
  ];
  sections.slice(1).forEach((section, n) => {
    const before = sections[n] ?? section;
    for (const side of SIDES) {
      hull.forEach((color, plank) => {
        const [low, high] = [PLANKS[plank] ?? KEEL, PLANKS[plank + 1] ?? GUNWALE];
        const face = [
          corner(before, low, side),
          corner(section, low, side),
          corner(section, high, side),
          corner(before, high, side),
        ];
        const [outside, inside] = side > 0 ? [face, face.toReversed()] : [face.toReversed(), face];
        shape.face(outside, { color, shade: 0.8 + 0.08 * plank });
        shape.face(inside, { color: 'timber', shade: 0.55 + 0.12 * plank });
      });
      beam(shape, corner(before, GUNWALE, side), corner(section, GUNWALE, side), [0.06, 0.06], rim, {
        without: ['top', 'bottom'],
      });
    }
  });
  transom(shape, sections[0], corner);
  for (const seat of seats) {
    const near = sections.findLast(([along]) => along <= seat) ?? sections[0];
    if (near)
      box(shape, [(seat * length) / 2, depth * 0.66, 0], [0.24, 0.035, near[1] * width * 0.88], 'timber');
  }
}

/** Closes the stern, if it isn't pointed. */
function transom(
  shape: Shape,
  stern: Section | undefined,
  corner: (section: Section, plank: Point2, side: number) => Vector3Tuple,
): void {
  if (!stern || stern[1] < 0.1) return;
  const outline = [
    ...PLANKS.map((plank) => corner(stern, plank, 1)),
    ...PLANKS.slice(1)
      .toReversed()
      .map((plank) => corner(stern, plank, -1)),
  ];
  shape.face(outline, { color: 'timberDark', shade: 0.9 });
  shape.face(outline.toReversed(), { color: 'timber', shade: 0.7 });
}

export const rowingBoat = (shape: Shape, size: Vector3Tuple, paint: BoatPaint): void =>
  boat(shape, ROWING_BOAT, size, paint);
export const canoe = (shape: Shape, size: Vector3Tuple, paint: BoatPaint): void =>
  boat(shape, CANOE, size, paint);

/** Its handle at `from`, its blade beyond `to`. */
export function oar(shape: Shape, from: Vector3Tuple, to: Vector3Tuple, color: ColorName = 'red'): void {
  rod(shape, from, to, 0.024, 5, 'straw');
  const tip = from.map((start, axis) => {
    const end = to[axis] ?? 0;
    return end + (end - start) * 0.3;
  }) as unknown as Vector3Tuple;
  beam(shape, to, tip, [0.15, 0.025], color);
}

/** A lantern with a handle, 0.4 m high. */
export function lantern(shape: Shape, at: Vector3Tuple): void {
  const glass: readonly Point2[] = [
    [0.07, 0.05],
    [0.09, 0.13],
    [0.06, 0.26],
  ];
  const foot: readonly Point2[] = [
    [0.1, 0],
    [0.1, 0.05],
    [0, 0.06],
  ];
  const cap: readonly Point2[] = [
    [0.1, 0.26],
    [0.04, 0.34],
    [0, 0.4],
  ];
  lathe(shape, at, glass, 6, 'room', { facets: true });
  for (const part of [foot, cap]) lathe(shape, at, part, 6, 'green', { facets: true });
}
