// Clothing meshes for torso, arms, legs and feet; all have thickness.
import { BoxGeometry } from '#scene/three.ts';
import { ARM_X, ARM_Z, LEG_X } from './bareBody.ts';
import { ARM, FOOT, LEG, SEAT, SKIRT, TRUNK } from './chains.ts';
import { darker } from './colors.ts';
import { loft } from './loft.ts';
import { ARM_SHAPE, type Cut, HIPS_SHAPE, LEG_SHAPE, TRUNK_SHAPE, wrap } from './shape.ts';
import type { SkinBuilder } from './skinBuilder.ts';

/** Loose over the trousers, gathered a little at the waist. */
const SHIRT: readonly Cut[] = [
  [0.975, 0.004],
  [0.955, 0.02],
  [0.955, 0.026],
  [0.955, 0.026],
  [0.99, 0.022],
  [1.03, 0.02],
  [1.065, 0.024],
  [1.1, 0.017],
  [1.17, 0.018],
  [1.24, 0.014],
  [1.32, 0.013],
  [1.395, 0.013],
  [1.45, 0.013],
  [1.49, 0.013],
  [1.516, 0.014],
  [1.536, 0.014, -0.01],
  [1.55, 0.015, -0.022],
];

export function addShirt(body: SkinBuilder, color: number): void {
  body
    .follow(SKIRT)
    .add(wrap(HIPS_SHAPE, SHIRT, { sides: 16, square: 2.4, open: 'both' }), color)
    .follow(TRUNK)
    .add(
      wrap(
        TRUNK_SHAPE,
        [
          [1.54, 0.018, -0.024],
          [1.553, 0.021, -0.024],
          [1.563, 0.014, -0.026],
          [1.55, 0.002, -0.026],
        ],
        { sides: 16, square: 2.2, open: 'both' },
      ),
      darker(color, 0.8),
    );
}

const SHOULDER: readonly Cut[] = [
  [1.4, 0.011],
  [1.455, 0.011],
  [1.49, 0.011],
  [1.508, 0.01],
  [1.518, 0.002],
];

export function addShortSleeves(body: SkinBuilder, color: number): void {
  const cuts: readonly Cut[] = [
    [1.3, 0.003],
    [1.28, 0.012],
    [1.28, 0.018],
    [1.28, 0.018],
    [1.33, 0.014],
    ...SHOULDER,
  ];
  addSleeves(body, color, cuts);
}

export function addLongSleeves(body: SkinBuilder, color: number, off = 0): void {
  const cuts: readonly Cut[] = [
    [0.96, 0.004],
    [0.93, 0.008],
    [0.93, 0.014],
    [0.93, 0.014],
    [0.965, 0.015],
    [0.966, 0.019],
    [1, 0.016],
    [1.03, 0.018],
    [1.1, 0.012],
    [1.15, 0.017],
    [1.175, 0.012],
    [1.2, 0.014],
    [1.235, 0.017],
    [1.27, 0.012],
    [1.33, 0.012],
    ...SHOULDER,
  ];
  addSleeves(
    body,
    color,
    cuts.map(([y, thick]) => [y, thick + off]),
  );
}

function addSleeves(body: SkinBuilder, color: number, cuts: readonly Cut[]): void {
  body.follow(ARM).add(wrap(ARM_SHAPE, cuts, { sides: 12, open: 'bottom' }), color, ARM_X, 0, ARM_Z);
}

function addSeat(body: SkinBuilder, color: number): void {
  body.follow(SEAT).add(
    wrap(
      TRUNK_SHAPE,
      [
        [0.87, 0.006],
        [0.895, 0.008],
        [0.93, 0.008],
        [0.98, 0.008],
        [1.02, 0.008],
        [1.045, 0.003],
      ],
      { sides: 16, square: 2.4, open: 'top' },
    ),
    color,
  );
}

/** Only visible without a shirt. */
export function addWaistband(body: SkinBuilder, color: number): void {
  body.follow(TRUNK).add(
    wrap(
      TRUNK_SHAPE,
      [
        [1.04, 0.01],
        [1.04, 0.014],
        [1.04, 0.014],
        [1.075, 0.014],
        [1.075, 0.014],
        [1.075, 0.002],
      ],
      { sides: 16, square: 2.4, open: 'both' },
    ),
    darker(color, 0.75),
  );
}

const HIP: readonly Cut[] = [
  [0.7, 0.011],
  [0.82, 0.01],
  [0.9, 0.009],
  [0.97, 0.009],
  [1.02, 0.009],
];

export function addTrousers(body: SkinBuilder, color: number): void {
  addSeat(body, color);
  const cuts: readonly Cut[] = [
    [0.12, 0.01],
    [0.078, 0.016, 0.035],
    [0.078, 0.024, 0.035],
    [0.078, 0.024, 0.035],
    [0.105, 0.026, 0.03],
    [0.13, 0.018, 0.02],
    [0.155, 0.023, 0.01],
    [0.19, 0.016],
    [0.3, 0.011],
    [0.42, 0.012],
    [0.475, 0.016],
    [0.505, 0.011],
    [0.54, 0.013],
    [0.58, 0.015],
    ...HIP,
  ];
  body.follow(LEG).add(wrap(LEG_SHAPE, cuts, { sides: 12 }), color, LEG_X);
}

export function addShorts(body: SkinBuilder, color: number): void {
  addSeat(body, color);
  const cuts: readonly Cut[] = [
    [0.61, 0.008],
    [0.565, 0.018],
    [0.565, 0.026],
    [0.565, 0.026],
    [0.63, 0.02],
    ...HIP,
  ];
  body.follow(LEG).add(wrap(LEG_SHAPE, cuts, { sides: 12, open: 'bottom' }), color, LEG_X);
}

export function addShoes(body: SkinBuilder, color: number, sole: number): void {
  body
    .follow(FOOT)
    .add(
      loft(
        [
          [0, 0.05, 0.2, 0.078],
          [0, 0.05, 0.2, 0.078],
          [0.028, 0.054, 0.206, 0.084],
          [0.028, 0.054, 0.206, 0.084],
          [0.029, 0.046, 0.19, 0.074],
        ],
        { sides: 14, square: 2.3, open: 'top' },
      ),
      sole,
      LEG_X,
    )
    .add(
      loft(
        [
          [0.024, 0.05, 0.199, 0.079],
          [0.05, 0.05, 0.186, 0.077],
          [0.072, 0.046, 0.13, 0.073],
          [0.098, 0.042, 0.066, 0.064],
          [0.118, 0.042, 0.05, 0.06],
          [0.118, 0.042, 0.05, 0.06],
          [0.118, 0.034, 0.044, 0.05],
        ],
        { sides: 14, square: 2.3, open: 'both' },
      ),
      color,
      LEG_X,
    );
  for (const along of [0.082, 0.107, 0.132]) {
    body.add(new BoxGeometry(0.05, 0.007, 0.011), sole, LEG_X, 0.094 - (along - 0.07) * 0.42, along, 0.4);
  }
}
