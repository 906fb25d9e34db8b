// Vests, armour and backpacks.
import { type BufferGeometry, CylinderGeometry } from '#scene/three.ts';
import { ARM_X, ARM_Z } from '../figure/bareBody.ts';
import { ARM, SEAT, TRUNK } from '../figure/chains.ts';
import { darker } from '../figure/colors.ts';
import { ARM_SHAPE, type Cut, TRUNK_SHAPE, wrap } from '../figure/shape.ts';
import type { Piece } from './piece.ts';
import { block, strap } from './solids.ts';

const OLIVE = 0x4d5536;
const STEEL = 0x3a3e44;
const OPEN = { sides: 16, square: 2.5, open: 'both' } as const;
const around = (cuts: readonly Cut[]): BufferGeometry => wrap(TRUNK_SHAPE, cuts, OPEN);
type Body = Parameters<Piece>[0];

function addStraps(body: Body, color: number, off = 0): void {
  body.follow(TRUNK);
  for (const side of [1, -1]) {
    body.add(strap(0.215 + off, 0.142 + off, 0.055), color, side * 0.105, 1.33, 0.004);
  }
}

/** The straps of something on the back, which end in a belt around the ribs. */
function addHarness(body: Body, color: number): void {
  addStraps(body, color);
  body.add(
    around([
      [1.14, 0],
      [1.14, 0.04],
      [1.14, 0.04],
      [1.18, 0.04],
      [1.18, 0.04],
      [1.18, 0],
    ]),
    color,
  );
}

const shell = (low: number, high: number, off: number): BufferGeometry =>
  around([
    [low, 0.02],
    [low, off],
    [low, off],
    [(low + high) / 2, off],
    [high, off],
    [high, off],
    [high, 0.02],
  ]);

export const vest: Piece = (body, color = OLIVE) => {
  addStraps(body, darker(color, 0.85), 0.012);
  body
    .add(shell(1.1, 1.39, 0.042), color)
    .add(block(0.25, 0.28, 0.035), color, 0, 1.31, 0.165)
    .add(block(0.27, 0.3, 0.035), color, 0, 1.31, -0.155)
    .add(block(0.16, 0.05, 0.01, 0.004), darker(color, 0.7), 0, 1.4, 0.186);
};

export const lightVest: Piece = (body, color = 0x8a7a52) => {
  addStraps(body, darker(color, 0.8), 0.008);
  body
    .add(shell(1.17, 1.4, 0.034), color)
    .add(block(0.012, 0.22, 0.012, 0.004), darker(color, 0.55), 0, 1.285, 0.158);
};

export const pouches: Piece = (body, color = 0x3c4430) => {
  body.follow(TRUNK);
  for (const column of [-1, 0, 1]) {
    body
      .add(
        block(0.078, 0.11, 0.045),
        color,
        column * 0.088,
        1.17,
        0.182 - Math.abs(column) * 0.02,
        0,
        column * 0.3,
      )
      .add(
        block(0.082, 0.03, 0.05, 0.005),
        darker(color, 0.75),
        column * 0.088,
        1.215,
        0.184 - Math.abs(column) * 0.02,
        0,
        column * 0.3,
      );
  }
};

export const heavyArmor: Piece = (body, color = STEEL) => {
  addStraps(body, darker(color, 0.7), 0.03);
  body
    .add(
      around([
        [1.02, 0.03],
        [1.02, 0.06],
        [1.02, 0.06],
        [1.16, 0.058],
        [1.3, 0.058],
        [1.42, 0.05],
        [1.47, 0.04],
        [1.47, 0.04],
        [1.47, 0.02],
      ]),
      color,
    )
    .add(block(0.27, 0.29, 0.03), 0x2a2c30, 0, 1.29, 0.185)
    .add(
      around([
        [1.52, 0.03],
        [1.535, 0.05],
        [1.59, 0.05],
        [1.59, 0.035],
        [1.55, 0.03],
      ]),
      color,
    )
    .follow(SEAT)
    .add(block(0.19, 0.2, 0.03), color, 0, 0.93, 0.135, -0.12)
    .add(block(0.3, 0.05, 0.03), darker(color, 0.7), 0, 1.02, 0.16);
};

export const shoulderPlates: Piece = (body, color = STEEL) =>
  body.follow(ARM).add(
    wrap(
      ARM_SHAPE,
      [
        [1.34, 0.02],
        [1.33, 0.036],
        [1.33, 0.036],
        [1.42, 0.036],
        [1.47, 0.036],
        [1.508, 0.034],
        [1.53, 0.01],
      ],
      { sides: 10, square: 2.8, open: 'bottom' },
    ),
    color,
    ARM_X + 0.008,
    0,
    ARM_Z,
  );

const cross = (body: Body, x: number, y: number, z: number, size: number): void => {
  body
    .add(block(size, size * 0.3, 0.008, 0.002), 0x2f8f4e, x, y, z)
    .add(block(size * 0.3, size, 0.008, 0.002), 0x2f8f4e, x, y, z);
};

export const armband: Piece = (body, color = 0xe8e4da) =>
  body
    .follow(ARM, { alone: true })
    .add(
      wrap(
        ARM_SHAPE,
        [
          [1.33, 0.014],
          [1.33, 0.022],
          [1.42, 0.022],
          [1.42, 0.012],
        ],
        { sides: 12, open: 'both' },
      ),
      color,
      ARM_X,
      0,
      ARM_Z,
    )
    .add(block(0.045, 0.014, 0.008, 0.002), 0x2f8f4e, ARM_X + 0.074, 1.375, ARM_Z, 0, Math.PI / 2)
    .add(block(0.014, 0.045, 0.008, 0.002), 0x2f8f4e, ARM_X + 0.074, 1.375, ARM_Z, 0, Math.PI / 2);

export const daypack: Piece = (body, color = 0x3d5a80) => {
  addHarness(body, darker(color, 0.6));
  body
    .add(block(0.3, 0.4, 0.15, 0.035), color, 0, 1.28, -0.22)
    .add(block(0.22, 0.17, 0.05, 0.018), darker(color, 0.75), 0, 1.2, -0.305)
    .add(block(0.2, 0.012, 0.012, 0.004), darker(color, 0.45), 0, 1.37, -0.297)
    .add(block(0.06, 0.02, 0.03, 0.006), darker(color, 0.5), 0, 1.49, -0.2);
};

export const hikingPack: Piece = (body, color = 0x6a8f3a) => {
  addHarness(body, darker(color, 0.55));
  body
    .add(block(0.34, 0.58, 0.21, 0.04), color, 0, 1.3, -0.25)
    .add(block(0.35, 0.1, 0.23, 0.035), darker(color, 0.7), 0, 1.62, -0.25)
    .add(block(0.25, 0.2, 0.06, 0.02), darker(color, 0.85), 0, 1.18, -0.37)
    .add(new CylinderGeometry(0.06, 0.06, 0.44, 10).rotateZ(Math.PI / 2), 0xb0603a, 0, 0.96, -0.27)
    .add(block(0.02, 0.5, 0.012, 0.004), darker(color, 0.5), 0.1, 1.36, -0.358)
    .add(block(0.02, 0.5, 0.012, 0.004), darker(color, 0.5), -0.1, 1.36, -0.358);
};

export const duffel: Piece = (body, color = 0x2a2c30) => {
  addHarness(body, darker(color, 0.7));
  body
    .add(new CylinderGeometry(0.14, 0.14, 0.6, 12).rotateZ(Math.PI / 2), color, 0, 1.25, -0.27)
    .add(
      new CylinderGeometry(0.144, 0.144, 0.03, 12).rotateZ(Math.PI / 2),
      darker(color, 1.8),
      0.14,
      1.25,
      -0.27,
    )
    .add(
      new CylinderGeometry(0.144, 0.144, 0.03, 12).rotateZ(Math.PI / 2),
      darker(color, 1.8),
      -0.14,
      1.25,
      -0.27,
    )
    .add(block(0.5, 0.012, 0.014, 0.004), 0x9a9da2, 0, 1.392, -0.27);
};

export const medicPack: Piece = (body, color = 0xe8e4da) => {
  addHarness(body, darker(color, 0.6));
  body.add(block(0.32, 0.36, 0.16, 0.03), color, 0, 1.28, -0.225);
  cross(body, 0, 1.29, -0.308, 0.16);
};

export const ammoPack: Piece = (body, color = OLIVE) => {
  addHarness(body, darker(color, 0.6));
  body
    .add(block(0.36, 0.42, 0.19, 0.02), color, 0, 1.27, -0.24)
    .add(block(0.38, 0.045, 0.21, 0.01), darker(color, 0.7), 0, 1.47, -0.24)
    .add(block(0.11, 0.15, 0.06), 0x55583c, 0.09, 1.17, -0.355)
    .add(block(0.11, 0.15, 0.06), 0x55583c, -0.09, 1.17, -0.355);
};
