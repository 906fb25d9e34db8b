import type { VehicleModel } from '#game/presentation/presentation.ts';
import { Bodywork, SIDES } from './bodywork.ts';
import { GLASS, LAMP, markingOf, STEEL, stockModel, tint } from './stockNodes.ts';

const DARK = 0x22262a;

export function heli(team: number): VehicleModel {
  const marking = markingOf(team);
  const rotor = new Bodywork()
    .box(DARK, [0.4, 0.05, 12.5])
    .box(DARK, [12.5, 0.05, 0.4])
    .lathe(STEEL, 'y', [-0.1, 0, -0.1, 0.4, 0.06, 0.4, 0.2, 0.12, 0.2, 0]);
  for (const side of SIDES) {
    rotor
      .box(marking, [0.41, 0.06, 0.4], [0, 0, 5.9 * side])
      .box(marking, [0.4, 0.06, 0.41], [5.9 * side, 0, 0]);
  }
  return stockModel('heli', {
    root: airframe(tint(0x4f5a52, team, 0.3), marking),
    rotor,
    tailRotor: new Bodywork()
      .box(DARK, [0.04, 2.2, 0.25])
      .box(DARK, [0.04, 0.25, 2.2])
      .cylinder(STEEL, 'x', 0.12, 0.36, [-0.1, 0, 0], 8),
    chin: new Bodywork()
      .box(DARK, [0.4, 0.35, 0.4])
      .cylinder(DARK, 'z', 0.05, 1, [0, -0.05, 0.6], 8)
      .cylinder(STEEL, 'z', 0.07, 0.14, [0, -0.05, 1], 8),
  });
}

function airframe(color: number, marking: number): Bodywork {
  const body = new Bodywork()
    .loft(color, [
      [-2.2, 0.7, 1.7, 2.5, 0.2],
      [-1.1, 1.4, 1, 2.5, 0.28],
      [2, 1.4, 1, 2.5, 0.28],
      [2.6, 1.1, 1.05, 2.2, 0.25],
    ])
    .loft(color, [
      [2.3, 1, 1.1, 2.1, 0.22],
      [3.4, 0.9, 1.1, 1.95, 0.22],
      [3.9, 0.5, 1.25, 1.65, 0.15],
    ])
    .loft(GLASS, [
      [-0.1, 0.95, 2.35, 3, 0.2],
      [1, 0.95, 2.35, 3.05, 0.2],
      [1.9, 0.95, 2.3, 2.88, 0.2],
      [2.5, 0.8, 2.2, 2.4],
    ])
    .loft(color, [
      [0.96, 0.99, 2.3, 3.07, 0.2],
      [1.05, 0.99, 2.3, 3.07, 0.2],
    ])
    .loft(color, [
      [1.86, 0.99, 2.3, 2.91, 0.2],
      [1.94, 0.99, 2.3, 2.89, 0.2],
    ])
    .loft(color, [
      [-2, 0.4, 2.3, 2.55],
      [-0.9, 0.9, 2.3, 2.98, 0.2],
      [0.3, 1, 2.3, 3.03, 0.2],
    ])
    .loft(color, [
      [-7.2, 0.26, 2.05, 2.42],
      [-2, 0.5, 1.875, 2.425, 0.14],
    ])
    .loft(marking, [
      [-4.5, 0.42, 1.94, 2.44, 0.12],
      [-4, 0.44, 1.92, 2.44, 0.12],
    ])
    .plate(marking, 0.12, [-6.45, 2.1, -7.3, 2.1, -7.55, 3.6, -7.05, 3.6])
    .slab(color, 0.07, [-5.6, 0, -5.85, 1, -6.25, 1, -6.25, -1, -5.85, -1], 2.25)
    .box(color, [3.8, 0.12, 0.9], [0, 1.55, -0.2])
    .cylinder(DARK, 'y', 0.12, 0.6, [0, 2.8, 0.2], 8)
    .cylinder(DARK, 'z', 0.17, 0.2, [0, 1.45, 3.92])
    .cylinder(LAMP, 'z', 0.1, 0.22, [0, 1.45, 3.93]);
  for (const side of SIDES) {
    body
      .cylinder(DARK, 'z', 0.22, 1.6, [1.55 * side, 1.3, -0.1])
      .cylinder(marking, 'z', 0.23, 0.12, [1.55 * side, 1.3, 0.5])
      .cylinder(STEEL, 'z', 0.15, 0.06, [1.55 * side, 1.3, 0.7])
      .pod(
        color,
        [
          [-1.6, 0.4, 2.2, 2.6],
          [-1.1, 0.56, 2.12, 2.68],
          [0, 0.56, 2.12, 2.68],
          [0.15, 0.44, 2.18, 2.62],
        ],
        0.72 * side,
      )
      .cylinder(DARK, 'z', 0.17, 1.95, [0.72 * side, 2.4, -0.8])
      .box(DARK, [0.08, 0.08, 3.6], [0.9 * side, 0.1, 0.4])
      .bar(DARK, 0.045, [0.9 * side, 0.1, 2.18], [0.9 * side, 0.3, 2.55]);
    for (const z of [1.4, -0.8]) {
      body.bar(DARK, 0.045, [0.9 * side, 0.1, z], [0.78 * side, 0.85, z], [0.45 * side, 1.1, z]);
    }
  }
  return body;
}
