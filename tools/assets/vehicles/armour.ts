// The wheeled APC and the tank.
import { SIDES } from '#client/models/vehicles/bodywork.ts';
import { trackBelt } from '#client/models/vehicles/tracks.ts';
import { runningGear } from './cars.ts';
import {
  CANVAS,
  DARK,
  fender,
  GLASS,
  HEADLAMP,
  hatch,
  METAL,
  MILITARY,
  TAIL_LAMP,
  TURRET,
  wheel,
} from './fittings.ts';
import { type ModelTree, ORIGIN } from './modelTree.ts';

const matte = (parent = 'body') => ({ parent, finish: 'matte' }) as const;

/** `paint` replaces the colour of the hull; the turret and the fittings stay olive. */
export function apc(tree: ModelTree, paint: number = MILITARY): void {
  tree.node('body');
  tree.piece('chassis', [0, 0.72, 0], matte()).loft(paint, [
    [-2.85, 2.6, 0.65, 1.02],
    [-2.5, 2.8, 0.42, 1.02, 0.16],
    [2.4, 2.8, 0.42, 1.02, 0.16],
    [2.85, 2.5, 0.72, 1.02, 0.05],
  ]);
  tree.piece('bonnet', [0, 1.08, 2.15], matte()).loft(paint, [
    [1.5, 2.63, 0.92, 1.24],
    [2.3, 2.63, 0.92, 1.2],
    [2.8, 2.4, 0.92, 1.06, 0.05],
  ]);
  tree.piece('armored-cabin', [0, 1.4, -0.3], matte()).loft(paint, [
    [-2.2, 2.5, 0.8, 1.7, 0.25],
    [-1.9, 2.65, 0.8, 1.8, 0.3],
    [1.3, 2.65, 0.8, 1.8, 0.3],
    [1.6, 2.4, 0.8, 1.66, 0.25],
  ]);
  tree
    .piece('driver-window', [0, 1.48, 1.62], { finish: 'glass' })
    .box(GLASS, [1.35, 0.22, 0.04], [0, 1.48, 1.62]);

  tree.node('turret', [0, 1.98, -0.6]);
  const turret = tree
    .piece('turret-shell', [0, 0.18, 0], matte('turret'))
    .loft(TURRET, [
      [-0.85, 1.2, 0, 0.42],
      [-0.5, 1.45, -0.095, 0.455, 0.14],
      [0.4, 1.45, -0.095, 0.455, 0.14],
      [0.85, 0.9, 0.05, 0.42],
    ])
    .cylinder(DARK, 'y', 0.62, 0.2, [0, -0.12, 0], 16);
  hatch(tree, turret, 1, [0, 0.455, -0.25], 'turret');
  tree.node('barrel', [0, 0.27, 0.75], 'turret');
  tree
    .piece('barrel-tube', [0, 0, 1], matte('barrel'))
    .cylinder(DARK, 'z', 0.085, 2, [0, 0, 1])
    .cylinder(DARK, 'z', 0.11, 0.22, [0, 0, 1.88])
    .box(MILITARY, [0.4, 0.3, 0.45], [0, 0, 0.12]);

  const trim = tree
    .piece('trim', ORIGIN, matte())
    .box(DARK, [1.47, 0.3, 0.03], [0, 1.48, 1.6])
    .box(TURRET, [1.6, 0.05, 0.2], [0, 1.66, 1.64])
    .box(TURRET, [1.2, 0.62, 0.08], [0, 1.33, -2.21])
    .box(DARK, [2.3, 0.16, 0.2], [0, 0.68, 2.8])
    .bar(DARK, 0.015, [1, 1.75, -1.9], [1.05, 3, -2.05]);
  hatch(tree, trim, 0, [-0.55, 1.8, 0.95], 'root', true);
  for (let z = 1.85; z < 2.4; z += 0.14) trim.box(DARK, [1.2, 0.04, 0.07], [0, 1.325 - z * 0.05, z]);
  const tailLamps = tree.piece('tail-lamps', ORIGIN, { finish: 'tailLamp' });
  const axles = runningGear(tree, 'apc', MILITARY);
  for (const side of SIDES) {
    for (const z of axles) fender(trim, TURRET, [1.4 * side, 0.53, z], 0.62, 0.36);
    for (const z of [-1.3, -0.4, 0.5]) trim.box(DARK, [0.05, 0.13, 0.4], [1.32 * side, 1.38, z]);
    trim
      .box(CANVAS, [0.5, 0.42, 0.36], [0.92 * side, 1.22, -2.42])
      .bar(
        METAL,
        0.02,
        [1.1 * side, 1.72, -1.6],
        [1.14 * side, 1.84, -1.5],
        [1.14 * side, 1.84, 0],
        [1.1 * side, 1.72, 0.1],
      );
    tailLamps.box(TAIL_LAMP, [0.24, 0.1, 0.05], [side, 0.86, -2.85]);
  }
}

export function tank(tree: ModelTree): void {
  tree.node('body');
  const hull = tree
    .piece('hull', [0, 1.02, 0], matte())
    .plate(MILITARY, 3.2, [-2.5, 0.495, 2.3, 0.495, 2.8, 0.98, 1.6, 1.545, -2.65, 1.545, -2.8, 1.1])
    .cylinder(DARK, 'y', 1.05, 0.14, [0, 1.57, -0.35], 16)
    .box(DARK, [0.6, 0.12, 0.12], [0, 1.5, 1.8]);
  for (let z = -2.5; z < -1.8; z += 0.16) hull.box(DARK, [2, 0.04, 0.08], [0, 1.555, z]);
  const headlamps = tree.piece('headlamps', ORIGIN, { finish: 'headlamp' });
  const tailLamps = tree.piece('tail-lamps', ORIGIN, { finish: 'tailLamp' });
  for (const side of SIDES) {
    const [letter, x] = [side < 0 ? 'L' : 'R', 1.65 * side];
    tree.node(`track${letter}`, [x, 0.6, 0]);
    const belt = tree.piece(`belt-${side}`, ORIGIN, matte(`track${letter}`));
    // The belt runs around the wheels, which are 1 m across.
    trackBelt(belt, DARK, { x: 0, width: 0.65, bottom: -0.6, top: 0.53, length: 5.3 });
    for (const z of [-1, 1])
      belt.cylinder(TURRET, 'x', 0.42, 0.3, [0, -0.1, z]).cylinder(DARK, 'x', 0.12, 0.4, [0, -0.1, z], 6);
    for (const [index, z] of [-2, 0, 2].entries())
      wheel(tree, `wheel_${letter}${index}`, [1.7 * side, 0.55, z], 0.5, 0.24, MILITARY);
    hull
      .plate(
        MILITARY,
        0.72,
        [-2.8, 1, -2.55, 1.15, 2.45, 1.15, 2.78, 0.98, 2.82, 1.04, 2.5, 1.24, -2.6, 1.24, -2.84, 1.06],
        x + 0.02 * side,
      )
      .box(TURRET, [0.36, 0.26, 1.2], [1.8 * side, 1.36, -1.5])
      .cylinder(CANVAS, 'z', 0.14, 1.1, [1.78 * side, 1.37, 0.3], 8)
      .box(DARK, [0.28, 0.2, 0.2], [1.78 * side, 1.33, 2.2])
      .cylinder(DARK, 'z', 0.1, 0.3, [0.7 * side, 1.1, -2.8], 8);
    headlamps.box(HEADLAMP, [0.2, 0.13, 0.04], [1.78 * side, 1.33, 2.3]);
    tailLamps.box(TAIL_LAMP, [0.2, 0.1, 0.08], [1.15 * side, 1.3, -2.74]);
  }

  tree.node('turret', [0, 1.6, -0.35]);
  const turret = tree
    .piece('turret-shell', [0, 0.3, 0], matte('turret'))
    .loft(TURRET, [
      [-1.35, 1.8, 0.12, 0.6],
      [-0.9, 2.3, -0.05, 0.65, 0.16],
      [0.5, 2.3, -0.05, 0.65, 0.16],
      [1.35, 1.3, 0.1, 0.56],
    ])
    .box(CANVAS, [1.4, 0.32, 0.3], [0, 0.36, -1.48])
    .bar(DARK, 0.015, [0, 0.6, -1.2], [0, 1.9, -1.35]);
  hatch(tree, turret, 0, [-0.52, 0.65, -0.2], 'turret');
  turret.cylinder(TURRET, 'y', 0.42, 0.12, [0.65, 0.68, 0]).cylinder(DARK, 'y', 0.34, 0.14, [0.65, 0.68, 0]);
  tree.occupant(1, [0.65, 0.37, 0], 0, 'turret');
  tree.node('barrel', [0, 0.4, 1.2], 'turret');
  tree
    .piece('cannon', [0, 0, 1.65], matte('barrel'))
    .cylinder(DARK, 'z', 0.14, 3.3, [0, 0, 1.65])
    .cylinder(DARK, 'z', 0.19, 0.36, [0, 0, 3.11])
    .cylinder(MILITARY, 'z', 0.18, 0.5, [0, 0, 1.7])
    .box(MILITARY, [0.7, 0.46, 0.55], [0, -0.02, 0.15]);
  tree.node('mg', [0.65, 0.85, 0], 'turret');
  tree
    .piece('machine-gun', [0, 0, 0.4], matte('mg'))
    .box(DARK, [0.13, 0.15, 0.4], [0, 0, 0.48])
    .cylinder(DARK, 'z', 0.035, 0.4, [0, 0, 0.8], 8)
    .cylinder(METAL, 'y', 0.04, 0.2, [0, -0.14, 0.4], 8)
    .box(MILITARY, [0.16, 0.14, 0.2], [0.15, -0.03, 0.48]);
}
