import { SIDES } from '#client/models/vehicles/bodywork.ts';
import { AMBER, DARK, GLASS, HEADLAMP, METAL, seat, TURRET } from './fittings.ts';
import { type ModelTree, ORIGIN } from './modelTree.ts';

const COLOR = 0x6c8063;

export function helicopter(tree: ModelTree): void {
  tree.node('body');
  const fuselage = tree
    .piece('fuselage', [0, 1.5, 0])
    .loft(COLOR, [
      [-1.9, 0.6, 1.4, 2, 0.18],
      [-0.9, 1.8, 0.75, 2.25, 0.32],
      [0.5, 1.8, 0.75, 2.25, 0.32],
    ])
    .loft(COLOR, [
      [0.5, 1.8, 0.68, 1.35, 0.2],
      [1.9, 1.7, 0.68, 1.35, 0.2],
      [2.45, 1.1, 0.95, 1.35, 0.14],
    ])
    .loft(TURRET, [
      [-1.5, 0.4, 2, 2.25],
      [-0.8, 0.9, 2.1, 2.46],
      [0.3, 0.9, 2.1, 2.46],
      [0.7, 0.6, 2.1, 2.3],
    ])
    .cylinder(DARK, 'z', 0.12, 0.4, [0, 2.18, -1.55], 8)
    .box(DARK, [1.2, 0.2, 0.25], [0, 1.42, 1.95])
    .bar(COLOR, 0.035, [0, 2.24, 0.5], [0, 2.22, 1.4], [0, 1.9, 2.05], [0, 1.36, 2.42]);
  tree.piece('cockpit', [0, 1.55, 1.8], { finish: 'glass' }).loft(GLASS, [
    [0.5, 1.74, 1, 2.23, 0.3],
    [1.4, 1.68, 1, 2.21, 0.3],
    [2.05, 1.4, 1.1, 1.89, 0.24],
    [2.4, 1.05, 1.2, 1.36],
  ]);
  tree
    .piece('tail-boom', [0, 1.7, -3.5])
    .loft(COLOR, [
      [-5.5, 0.2, 1.62, 1.87, 0.06],
      [-1.5, 0.36, 1.5, 1.92],
    ])
    .box(COLOR, [1.5, 0.05, 0.4], [0, 1.75, -4.1]);
  tree
    .piece('tail-fin', [0, 2.2, -5])
    .plate(COLOR, 0.12, [-4.5, 1.65, -5.3, 1.65, -5.5, 2.75, -5.05, 2.75])
    .cylinder(METAL, 'x', 0.07, 0.34, [0.14, 2.2, -5], 8);
  tree
    .piece('landing-lamp', ORIGIN, { finish: 'headlamp' })
    .cylinder(HEADLAMP, 'z', 0.1, 0.06, [0, 1.15, 2.45]);
  for (const side of SIDES) {
    seat(tree, fuselage, side < 0 ? 0 : 1, [0.42 * side, 1.08, 1.1], 0.25);
    fuselage
      .bar(
        COLOR,
        0.035,
        [0.84 * side, 1.2, 1.4],
        [0.84 * side, 1.91, 1.4],
        [0.54 * side, 2.21, 1.4],
        [0, 2.22, 1.4],
      )
      .box(DARK, [0.04, 0.42, 0.7], [0.89 * side, 1.65, -0.1])
      .box(AMBER, [0.03, 0.08, 1.36], [0.895 * side, 1.3, -0.2])
      .cylinder(TURRET, 'z', 0.17, 1.2, [side, 1.1, 1.2])
      .cylinder(DARK, 'z', 0.12, 1.24, [side, 1.1, 1.2]);
    tree
      .piece(`skid-${side}`, [side, 0.2, 0])
      .bar(DARK, 0.06, [side, 0.06, -2], [side, 0.06, 1.7], [side, 0.24, 2]);
    const supports = tree.piece(`skid-support-${side}`, [side, 0.6, 0]);
    for (const z of [-0.7, 0.9])
      supports.bar(DARK, 0.05, [side, 0.06, z], [0.92 * side, 0.62, z], [0.6 * side, 0.85, z]);
  }

  tree.node('rotor', [0, 2.55, 0]);
  const rotor = { parent: 'rotor' };
  const bladeA = tree
    .piece('rotor-blade-a', ORIGIN, rotor)
    .box(DARK, [9.5, 0.07, 0.24])
    .cylinder(METAL, 'y', 0.22, 0.18);
  const bladeB = tree.piece('rotor-blade-b', ORIGIN, rotor).box(DARK, [0.24, 0.07, 9.5]);
  for (const side of SIDES) {
    bladeA.box(AMBER, [0.3, 0.08, 0.25], [4.5 * side, 0, 0]);
    bladeB.box(AMBER, [0.25, 0.08, 0.3], [0, 0, 4.5 * side]);
  }
  tree.node('tailRotor', [0.25, 2.2, -5]);
  tree.piece('tail-blade-a', ORIGIN, { parent: 'tailRotor' }).box(DARK, [0.07, 1.5, 0.12]);
  tree.piece('tail-blade-b', ORIGIN, { parent: 'tailRotor' }).box(DARK, [0.07, 0.12, 1.5]);
  tree.node('chin', [0, 0.75, 2]);
  tree
    .piece('chin-gun', [0, 0, 0.3], { parent: 'chin' })
    .box(DARK, [0.15, 0.15, 0.45], [0, 0, 0.075])
    .cylinder(DARK, 'z', 0.04, 0.5, [0, 0, 0.5], 8)
    .cylinder(METAL, 'y', 0.16, 0.24, [0, -0.02, 0]);
}
