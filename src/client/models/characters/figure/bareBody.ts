// Bare skin: the body parts that clothes leave uncovered.
import { ARM, FOOT, HAND, LEG, PALM, TRUNK } from './chains.ts';
import { loft } from './loft.ts';
import { ARM_SHAPE, LEG_SHAPE, TRUNK_SHAPE } from './shape.ts';
import type { SkinBuilder } from './skinBuilder.ts';

/** Centre lines of a hanging arm and of a leg. */
export const ARM_X = 0.195;
export const ARM_Z = -0.014;
export const LEG_X = 0.1;

export function addNeck(body: SkinBuilder, skin: number): void {
  body.follow(TRUNK).add(
    loft(
      [
        [1.49, 0.09, 0.074, 0.08, -0.02],
        [1.55, 0.068, 0.06, 0.068, -0.016],
        [1.6, 0.063, 0.057, 0.066, -0.01],
        [1.68, 0.066, 0.06, 0.072, -0.004],
      ],
      { sides: 12, open: 'both' },
    ),
    skin,
  );
}

export function addBareTrunk(body: SkinBuilder, skin: number): void {
  body.follow(TRUNK).add(loft(TRUNK_SHAPE, { sides: 16, square: 2.4 }), skin);
}

/** From the shoulder to the wrist. */
export function addBareArms(body: SkinBuilder, skin: number): void {
  body.follow(ARM).add(loft(ARM_SHAPE, { sides: 10, open: 'bottom' }), skin, ARM_X, 0, ARM_Z);
}

/** From little finger to index finger: z offset and length. */
const FINGERS = [
  [-0.037, 0.066],
  [-0.0125, 0.084],
  [0.0125, 0.088],
  [0.037, 0.077],
] as const;

export function addHands(body: SkinBuilder, color: number): void {
  body.follow(HAND).add(
    loft(
      [
        [0.828, 0.012, 0.045],
        [0.846, 0.018, 0.05],
        [0.882, 0.021, 0.048],
        [0.92, 0.024, 0.036],
        [0.95, 0.025, 0.031],
      ],
      { sides: 8, square: 3, open: 'top' },
    ),
    color,
    ARM_X,
    0,
    ARM_Z,
  );
  for (const [z, length] of FINGERS) {
    body.add(
      loft(
        [
          [-length, 0.006, 0.0065],
          [-length * 0.9, 0.0105, 0.0105],
          [-length * 0.5, 0.012, 0.0115],
          [0.008, 0.012, 0.0115],
        ],
        { sides: 6, square: 2.6, open: 'top' },
      ),
      color,
      ARM_X - 0.001,
      0.84,
      ARM_Z + z,
      0,
      0,
      -0.14,
    );
  }
  body.follow(PALM).add(
    loft(
      [
        [-0.08, 0.007, 0.008],
        [-0.072, 0.012, 0.0125],
        [-0.035, 0.0135, 0.0145],
        [0.01, 0.014, 0.019],
      ],
      { sides: 6, open: 'top' },
    ),
    color,
    ARM_X - 0.007,
    0.915,
    ARM_Z + 0.031,
    -0.62,
    0,
    -0.25,
  );
}

export function addBareLegs(body: SkinBuilder, skin: number): void {
  body.follow(LEG).add(loft(LEG_SHAPE, { sides: 12, open: 'bottom' }), skin, LEG_X);
}

export function addBareFeet(body: SkinBuilder, skin: number): void {
  body.follow(FOOT).add(
    loft(
      [
        [0, 0.038, 0.185, 0.06],
        [0.03, 0.044, 0.19, 0.066],
        [0.055, 0.04, 0.13, 0.062],
        [0.09, 0.036, 0.05, 0.05],
      ],
      { sides: 12, open: 'top' },
    ),
    skin,
    LEG_X,
  );
}
