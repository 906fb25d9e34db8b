// The propeller plane and the fighter jet.
import { type Bodywork, type Section, SIDES } from '#client/models/vehicles/bodywork.ts';
import { AMBER, CREAM, DARK, GLASS, METAL, seat, TAIL_LAMP } from './fittings.ts';
import { type ModelTree, ORIGIN } from './modelTree.ts';

interface Airframe {
  readonly color: number;
  /** It is lower under the canopy, where the pilot sits between two walls. */
  readonly fuselage: readonly Section[];
  /** The right wing's and tailplane's plans (z, x), from the root's leading edge to its trailing edge. */
  readonly wing: readonly number[];
  readonly tailplane: readonly number[];
  readonly fin: readonly number[];
  readonly tailScale: number;
}

const PLANE: Airframe = {
  color: 0x5f7857,
  fuselage: [
    [-3.5, 0.14, 1.4, 1.62],
    [-1.5, 0.66, 0.98, 1.7],
    [0.7, 0.9, 0.8, 1.7],
    [0.71, 0.9, 0.8, 1.3],
    [2.3, 0.9, 0.8, 1.3],
    [2.31, 0.9, 0.8, 1.7],
    [3, 0.9, 0.8, 1.7],
    [3.5, 0.74, 0.88, 1.62],
  ],
  wing: [0.75, 0, 0.65, 3.9, 0.45, 4.35, 0.1, 4.5, -0.25, 4.3, -0.75, 0.8, -0.75, 0],
  tailplane: [-2.625, 0, -2.9, 1.4, -3.15, 1.6, -3.45, 1.45, -3.575, 0],
  fin: [-2.35, 1.5, -3.6, 1.5, -3.65, 2.35, -3.45, 2.7, -3.1, 2.65],
  tailScale: 1,
};
const JET: Airframe = {
  color: 0x788c9b,
  fuselage: [
    [-4.5, 0.86, 0.85, 1.68],
    [-3, 1.1, 0.7, 1.8],
    [0.7, 1.1, 0.7, 1.8],
    [0.71, 1.1, 0.7, 1.3],
    [2.3, 1.1, 0.7, 1.3],
    [2.31, 1.1, 0.7, 1.8],
    [3.7, 0.66, 0.9, 1.56],
  ],
  wing: [1.3, 0, 1.1, 0.9, -0.6, 4.3, -1.3, 4.3, -1.3, 0],
  tailplane: [-3.4, 0, -4, 1.6, -4.35, 1.6, -4.35, 0],
  fin: [-3.1, 1.5, -4.3, 1.5, -4.4, 2.7, -3.95, 2.7],
  tailScale: 1.25,
};

const mirrored = (plan: readonly number[], side: number) =>
  plan.map((value, i) => (i % 2 ? value * side : value));

export function aircraft(tree: ModelTree, kind: 'plane' | 'jet'): void {
  const { color, tailScale, ...shape } = kind === 'plane' ? PLANE : JET;
  const air = { parent: 'air' };
  tree.node('air');
  const fuselage = tree.piece('fuselage', [0, 1.25, 0], air).pod(color, shape.fuselage);
  const wings = tree.piece('wings', [0, 1.15, 0], air);
  const tail = tree.piece('tail-wings', [0, 1.5, -3.1 * tailScale], air);
  tree
    .piece('tail-fin', [0, 2.1, -3 * tailScale], air)
    .plate(color, 0.12, shape.fin)
    .cylinder(AMBER, 'x', 0.17, 0.14, [0, 2.15, -3.2 * tailScale]);
  tree.piece('cockpit', [0, 1.9, 1.5], { ...air, finish: 'glass' }).pod(GLASS, [
    [0.65, 0.8, 0.9, 2],
    [1, 0.84, 0.9, 2.15],
    [1.7, 0.84, 0.9, 2.15],
    [2.35, 0.7, 0.9, 1.8],
  ]);
  fuselage
    .pod(color, [
      [-1.6, 0.2, 1.5, 1.7],
      [0.7, 0.7, 1.3, 2.03],
    ])
    .loft(color, [
      [-0.4, 0.4, 0.8, 1],
      [0.8, 0.7, 0.62, 1.1],
      [2.3, 0.7, 0.62, 1.1],
    ])
    .box(DARK, [0.52, 0.16, 0.06], [0, 0.75, 2.29])
    .bar(
      DARK,
      0.02,
      [-0.4, 1.65, 1.7],
      [-0.35, 1.92, 1.7],
      [-0.2, 2.09, 1.7],
      [0, 2.15, 1.7],
      [0.2, 2.09, 1.7],
      [0.35, 1.92, 1.7],
      [0.4, 1.65, 1.7],
    );
  seat(tree, fuselage, 0, [0, 1.06, 1.5], 0.35, 'air');
  const sill = kind === 'plane' ? 0.4 : 0.49;
  for (const side of SIDES) {
    fuselage.box(color, [0.06, 0.5, 1.61], [sill * side, 1.27, 1.505]);
    wings.slab(color, 0.15, mirrored(shape.wing, side), 1.15);
    tail.slab(METAL, 0.12, mirrored(shape.tailplane, side), 1.5);
    const roundel = [2.9 * side, 1.15, kind === 'plane' ? 0.12 : -0.55] as const;
    wings.cylinder(CREAM, 'y', 0.34, 0.165, roundel).cylinder(AMBER, 'y', 0.2, 0.18, roundel);
    if (kind === 'jet') jetSide(fuselage, wings, side);
    else
      for (const z of [2.5, 2.7, 2.9])
        fuselage.bar(DARK, 0.04, [0.4 * side, 1.35, z], [0.5 * side, 1.33, z - 0.12]);
  }
  landingGear(tree);
  if (kind === 'plane') propeller(tree, fuselage);
  else noseAndNozzle(fuselage);
}

function noseAndNozzle(fuselage: Bodywork): void {
  fuselage
    .pod(DARK, [
      [3.7, 0.66, 0.9, 1.56],
      [4.75, 0.04, 1.2, 1.24],
    ])
    .lathe(DARK, 'z', [-4.45, 0, -4.45, 0.3, -4.75, 0.3, -4.75, 0.35, -4.4, 0.45], [0, 1.26, 0]);
}

function jetSide(fuselage: Bodywork, wings: Bodywork, side: number): void {
  fuselage
    .loft(
      JET.color,
      [
        [-2.2, 0.2, 1, 1.4],
        [0, 0.46, 0.85, 1.55],
        [1.5, 0.42, 0.9, 1.5],
      ],
      0.62 * side,
    )
    .box(DARK, [0.26, 0.44, 0.05], [0.66 * side, 1.2, 1.5]);
  wings
    .lathe(CREAM, 'z', [-1.5, 0, -1.5, 0.07, 0, 0.07], [4.3 * side, 1.15, 0], 8)
    .lathe(TAIL_LAMP, 'z', [0, 0.07, 0.3, 0], [4.3 * side, 1.15, 0], 8);
}

function landingGear(tree: ModelTree): void {
  tree.node('gear', ORIGIN, 'air');
  for (const [name, x, z] of [
    ['wheel_FL', -1.3, -0.8],
    ['wheel_FR', 1.3, -0.8],
    ['wheel_N', 0, 2.4],
  ] as const) {
    tree.node(name, [x, 0.35, z], 'gear');
    tree
      .piece(`${name}-tire`, ORIGIN, { parent: name, finish: 'matte' })
      .cylinder(DARK, 'x', 0.35, 0.18, ORIGIN, 16)
      .cylinder(METAL, 'x', 0.17, 0.2, ORIGIN, 8);
    tree
      .piece(`${name}-strut`, [x, 0.75, z], { parent: 'gear' })
      .box(METAL, [0.08, 0.75, 0.08], [x, 0.75, z])
      .bar(METAL, 0.03, [x, 0.68, z], [x * 0.7, 1.12, z + 0.45]);
  }
}

function propeller(tree: ModelTree, fuselage: Bodywork): void {
  fuselage.lathe(AMBER, 'z', [3, 0.47, 3.3, 0.44, 3.52, 0.38, 3.52, 0], [0, 1.25, 0]);
  tree.node('propeller', [0, 1.25, 3.65]);
  const options = { parent: 'propeller' };
  const blade = tree.piece('propeller-blade', ORIGIN, options);
  for (const side of SIDES) {
    blade
      .box(DARK, [0.16, 0.85, 0.04], [0, 0.425 * side, 0], [0, 0.4 * side, 0])
      .box(AMBER, [0.16, 0.2, 0.04], [0, 0.95 * side, 0], [0, 0.4 * side, 0]);
  }
  tree
    .piece('propeller-hub', ORIGIN, options)
    .lathe(METAL, 'z', [-0.14, 0, -0.14, 0.18, 0.04, 0.17, 0.16, 0.09, 0.22, 0]);
}
