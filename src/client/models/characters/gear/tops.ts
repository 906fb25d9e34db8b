// Worn over the shirt: collars, jackets, coats, aprons, belts and badges.
import { type BufferGeometry, CylinderGeometry } from '#scene/three.ts';
import { SEAT, SKIRT, TRUNK } from '../figure/chains.ts';
import { darker } from '../figure/colors.ts';
import { loft } from '../figure/loft.ts';
import { type Cut, HIPS_SHAPE, panel, wrap } from '../figure/shape.ts';
import { addCollar, addHood, between } from './collars.ts';
import type { Piece } from './piece.ts';
import { block, faceted, strap } from './solids.ts';

const GOLD = 0xd0a648;
const OPEN = { sides: 16, square: 2.4, open: 'both' } as const;
const around = (cuts: readonly Cut[]): BufferGeometry => wrap(HIPS_SHAPE, cuts, OPEN);

const button = (): BufferGeometry => new CylinderGeometry(0.007, 0.007, 0.006, 6).rotateX(Math.PI / 2);

export const collar: Piece = (body, color = 0x4f6d8a) => {
  addCollar(body, darker(color, 0.85), 0);
  body
    .add(
      panel([
        [0.96, 0.028, -0.014, 0.014],
        [1.08, 0.024, -0.014, 0.014],
        [1.24, 0.018, -0.014, 0.014],
        [1.4, 0.017, -0.014, 0.014],
        [1.49, 0.018, -0.014, 0.014],
      ]),
      darker(color, 0.9),
    )
    .add(
      panel([
        [1.33, 0.018, 0.05, 0.12],
        [1.39, 0.018, 0.05, 0.12],
        [1.41, 0.018, 0.05, 0.12],
      ]),
      darker(color, 0.85),
    );
  for (const [y, z] of BUTTONS) body.add(button(), 0xeae6da, 0, y, z);
};
const BUTTONS = [
  [1.08, 0.132],
  [1.17, 0.127],
  [1.26, 0.13],
  [1.35, 0.139],
  [1.43, 0.13],
] as const;

const JACKET: readonly Cut[] = [
  [0.965, 0.018],
  [0.925, 0.03],
  [0.925, 0.037],
  [0.925, 0.037],
  [0.965, 0.036],
  [0.97, 0.043],
  [1.03, 0.036],
  [1.08, 0.038],
  [1.15, 0.03],
  [1.24, 0.028],
  [1.32, 0.026],
  [1.395, 0.025],
  [1.45, 0.023],
  [1.49, 0.022],
  [1.516, 0.022],
  [1.536, 0.022, -0.01],
  [1.548, 0.018, -0.02],
];

export const jacket: Piece = (body, color = 0x6b5a3a) => {
  body
    .follow(SKIRT)
    .add(around(JACKET), color)
    .add(
      panel([
        [0.94, 0.042, -0.008, 0.008],
        [1.08, 0.042, -0.008, 0.008],
        [1.24, 0.033, -0.008, 0.008],
        [1.4, 0.029, -0.008, 0.008],
        [1.49, 0.027, -0.008, 0.008],
      ]),
      darker(color, 0.4),
    );
  addCollar(body, darker(color, 0.8), 0.012);
  for (const side of [1, -1]) {
    const at = between(side);
    body
      .add(
        panel([
          [1.03, 0.042, ...at(0.065, 0.13)],
          [1.09, 0.042, ...at(0.075, 0.13)],
        ]),
        darker(color, 0.85),
      )
      .add(
        panel([
          [1.355, 0.032, ...at(0.05, 0.12)],
          [1.395, 0.031, ...at(0.05, 0.12)],
        ]),
        darker(color, 0.8),
      );
  }
};

export const hood: Piece = (body, color = 0x5a5a62) => {
  body
    .follow(SKIRT)
    .add(around(JACKET), color)
    .add(
      panel([
        [1, 0.043, -0.12, 0.12],
        [1.05, 0.042, -0.12, 0.12],
        [1.13, 0.037, -0.075, 0.075],
      ]),
      darker(color, 0.85),
    );
  addHood(body, color);
  for (const side of [1, -1]) {
    body.add(new CylinderGeometry(0.0045, 0.0045, 0.13, 5), 0xe4e0d6, side * 0.035, 1.42, 0.152, 0.16);
  }
};

export const officerCoat: Piece = (body, color = 0x262b38) => {
  body
    .follow(SKIRT)
    .add(
      around([
        [0.66, 0.03],
        [0.63, 0.056],
        [0.63, 0.064],
        [0.63, 0.064],
        [0.8, 0.052],
        [0.92, 0.042],
        [0.98, 0.036],
        [1.05, 0.03],
        ...JACKET.slice(8),
      ]),
      color,
    );
  addCollar(body, darker(color, 0.7), 0.014);
  body
    .add(
      panel([
        [1.34, 0.028, -0.004, 0.004],
        [1.42, 0.027, -0.032, 0.032],
        [1.5, 0.025, -0.055, 0.055],
      ]),
      0xe6e2d8,
    )
    .add(
      panel([
        [1.36, 0.031, -0.006, 0.006],
        [1.42, 0.031, -0.014, 0.014],
        [1.5, 0.029, -0.011, 0.011],
      ]),
      0x1b1d24,
    );
  for (const side of [1, -1]) {
    const at = between(side);
    body.add(
      panel([
        [1.32, 0.031, ...at(0.002, 0.03)],
        [1.42, 0.031, ...at(0.026, 0.075)],
        [1.5, 0.029, ...at(0.045, 0.085)],
      ]),
      darker(color, 0.72),
    );
    for (const y of [1.14, 1.21, 1.28]) body.add(button(), GOLD, side * 0.045, y, 0.137);
    body.add(block(0.07, 0.012, 0.05, 0.004), GOLD, side * 0.15, 1.532, -0.01, 0, 0, side * -0.45);
  }
  belt(body, darker(color, 0.45));
};

export const badge: Piece = (body) =>
  body
    .follow(TRUNK)
    .add(faceted(new CylinderGeometry(0.024, 0.018, 0.012, 5)), GOLD, -0.09, 1.405, 0.148, 1.5, 0, 0.3);

const BELT: readonly Cut[] = [
  [1.03, 0.03],
  [1.03, 0.042],
  [1.03, 0.042],
  [1.075, 0.042],
  [1.075, 0.042],
  [1.075, 0.03],
];

export const belt: Piece = (body, color = 0x4a3422) =>
  body
    .follow(SEAT)
    .add(around(BELT), color)
    .add(block(0.05, 0.042, 0.014, 0.006), 0xc9c4b6, 0, 1.052, 0.15);

export const policeBelt: Piece = (body, color = 0x15171c) => {
  belt(body, color);
  body
    .add(block(0.05, 0.15, 0.07), color, -0.215, 0.985, 0.01)
    .add(block(0.03, 0.05, 0.045), 0x2c2e33, -0.22, 1.07, 0.0)
    .add(block(0.06, 0.07, 0.045), color, 0.12, 1.03, 0.145, 0, 0.5)
    .add(block(0.045, 0.09, 0.05), color, 0.205, 1.02, -0.04);
};

export const apron: Piece = (body, color = 0x6b5a3a) =>
  body
    .follow(SKIRT)
    .add(
      panel([
        [0.7, 0.11, -0.14, 0.14],
        [0.9, 0.06, -0.15, 0.15],
        [0.98, 0.045, -0.16, 0.16],
        [1.06, 0.036, -0.155, 0.155],
        [1.14, 0.03, -0.13, 0.13],
        [1.26, 0.026, -0.105, 0.105],
        [1.4, 0.026, -0.09, 0.09],
      ]),
      color,
    )
    .add(
      panel([
        [0.88, 0.075, -0.08, 0.08],
        [0.98, 0.053, -0.08, 0.08],
      ]),
      darker(color, 0.75),
    )
    .follow(TRUNK)
    .add(
      around([
        [1.055, 0.02],
        [1.055, 0.032],
        [1.08, 0.032],
        [1.08, 0.02],
      ]),
      darker(color, 0.75),
    )
    .add(strap(0.12, 0.12, 0.02), darker(color, 0.75), 0.075, 1.44, 0.01)
    .add(strap(0.12, 0.12, 0.02), darker(color, 0.75), -0.075, 1.44, 0.01);

export const scarf: Piece = (body, color = 0x5a6b55) =>
  body
    .follow(TRUNK)
    .add(
      loft(
        [
          [1.515, 0.1, 0.09, 0.11, -0.01, -0.02],
          [1.53, 0.125, 0.115, 0.13, -0.01, -0.02],
          [1.57, 0.118, 0.112, 0.122, -0.01, -0.01],
          [1.605, 0.1, 0.095, 0.104, -0.01],
          [1.6, 0.07, 0.07, 0.08, -0.01],
        ],
        { sides: 12, open: 'both' },
      ),
      color,
    )
    .add(block(0.075, 0.24, 0.028), darker(color, 0.88), 0.05, 1.42, 0.145, -0.08, 0, 0.08);
