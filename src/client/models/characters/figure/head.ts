// The head, centred between the ears.
import { SphereGeometry } from '#scene/three.ts';
import { SKULL } from './chains.ts';
import { loft, type Ring } from './loft.ts';
import type { SkinBuilder } from './skinBuilder.ts';

/** Metres above the feet. */
export const HEAD_Y = 1.765;

/**
 * Heights relative to `HEAD_Y`, lowest first as `loft` requires: the chin is at 1.595 m and the
 * crown at 1.925 m. The back extent grows from 0.015 at the chin to 0.143, so the jaw juts forward
 * while the skull extends behind.
 */
const SKULL_RINGS: readonly Ring[] = [
  [-0.17, 0.04, 0.086, 0.015],
  [-0.158, 0.062, 0.108, 0.04],
  [-0.125, 0.084, 0.118, 0.086],
  [-0.085, 0.097, 0.119, 0.112],
  [-0.04, 0.106, 0.117, 0.13],
  [-0.002, 0.111, 0.112, 0.14],
  [0.03, 0.113, 0.121, 0.143],
  [0.078, 0.11, 0.116, 0.139],
  [0.12, 0.094, 0.098, 0.12],
  [0.148, 0.066, 0.068, 0.084],
  [0.16, 0.026, 0.028, 0.034],
];

export interface Face {
  readonly skin: number;
  readonly brows: number;
  readonly eyes: number;
  /** False when hair or headwear hides them. */
  readonly ears: boolean;
}

/**
 * The sizes are half extents, so a width of 0.02 spans 0.04. At least four height segments are
 * kept however few sides are asked for.
 */
export const ellipsoid = (width: number, height: number, depth: number, sides = 8): SphereGeometry =>
  new SphereGeometry(1, sides, Math.max(4, sides >> 1)).scale(width, height, depth) as SphereGeometry;

/**
 * Sets the chain once, and every part below relies on it. The features overlap the skull's surface
 * instead of being cut into it, so their z offsets decide what shows.
 */
export function addHead(body: SkinBuilder, { skin, brows, eyes, ears }: Face): void {
  body
    .follow(SKULL)
    .add(loft(SKULL_RINGS, { sides: 16, square: 2.25 }), skin, 0, HEAD_Y)
    // The nose shows from a distance which way a character faces.
    .add(
      loft(
        [
          [-0.072, 0.014, 0.012],
          [-0.065, 0.021, 0.036],
          [-0.052, 0.02, 0.04],
          [-0.022, 0.012, 0.024],
          [0.016, 0.01, 0.01],
        ],
        { sides: 8, open: 'both' },
      ),
      skin,
      0,
      HEAD_Y,
      0.112,
    )
    .add(ellipsoid(0.028, 0.0055, 0.012), 0xa05c50, 0, HEAD_Y - 0.105, 0.1115)
    .add(ellipsoid(0.02, 0.006, 0.01), 0xc78270, 0, HEAD_Y - 0.114, 0.111);
  // 1 is the character's left. Multiplying x and the y and z rotations by `side` mirrors a part.
  // The iris reaches z = 0.1185 and the white 0.1155, so the iris shows in front; the
  // skin-coloured lid covers the top of the white.
  for (const side of [1, -1]) {
    body
      .add(ellipsoid(0.0215, 0.0155, 0.012), 0xf3eee4, side * 0.044, HEAD_Y, 0.1035, 0, side * 0.2)
      .add(ellipsoid(0.0115, 0.0138, 0.007), eyes, side * 0.043, HEAD_Y, 0.1115, 0, side * 0.12)
      .add(ellipsoid(0.0225, 0.006, 0.0135), skin, side * 0.044, HEAD_Y + 0.0135, 0.1035, 0, side * 0.2)
      .add(
        ellipsoid(0.029, 0.0075, 0.011),
        brows,
        side * 0.046,
        HEAD_Y + 0.034,
        0.114,
        0,
        side * 0.3,
        side * 0.02,
      );
    // The y rotation is opposite to that of the eyes: it turns the ear's front edge in towards the
    // head and lets the rear edge stand out.
    if (ears)
      body.add(
        ellipsoid(0.013, 0.036, 0.023),
        skin,
        side * 0.114,
        HEAD_Y - 0.012,
        -0.014,
        0.12,
        side * -0.35,
      );
  }
}
