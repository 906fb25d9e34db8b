import type { VehicleModel } from '#game/presentation/presentation.ts';
import { Bodywork, SIDES } from './bodywork.ts';
import { GLASS, markingOf, STEEL, stockModel } from './stockNodes.ts';

const BODY = 0x8d949b;
const DARK = 0x2c3035;

export const jet = (team: number): VehicleModel =>
  stockModel('jet', { air: airframe(markingOf(team)), gear: gear() });

function airframe(marking: number): Bodywork {
  const body = new Bodywork()
    .loft(BODY, [
      [-5.25, 1.25, 0.8, 2, 0.35],
      [-3.5, 1.4, 0.75, 2.05, 0.3],
      [4, 1.4, 0.75, 2.05, 0.34],
      [5.25, 1.29, 0.76, 2.04, 0.38],
    ])
    .lathe(BODY, 'z', [-1.3, 0, -1.3, 0.7, 0.1, 0.42], [0, 1.4, 6.5], 8)
    .lathe(DARK, 'z', [0.1, 0.42, 1.3, 0], [0, 1.4, 6.5], 8)
    .pod(GLASS, [
      [1.3, 0.7, 1.7, 2.3],
      [2, 0.85, 1.65, 2.43],
      [3, 0.85, 1.65, 2.43],
      [3.9, 0.4, 1.85, 2.1],
    ])
    .pod(BODY, [
      [3, 0.89, 1.6, 2.46],
      [3.08, 0.86, 1.6, 2.44],
    ])
    .pod(BODY, [
      [-3.8, 0.3, 1.9, 2.1],
      [1.4, 0.76, 1.65, 2.34],
    ])
    .plate(marking, 0.14, [-3.6, 1.75, -5.4, 1.75, -5.6, 3.65, -4.9, 3.65])
    .lathe(DARK, 'z', [0.2, 0, 0.2, 0.4, -0.4, 0.42, -0.4, 0.5, 0.1, 0.6, 0.4, 0.6], [0, 1.4, -5.6]);
  for (const side of SIDES) {
    body
      .box(BODY, [4.6, 0.16, 3], [2.6 * side, 1.2, -0.8], [0, -0.32 * side, 0])
      .box(STEEL, [3.4, 0.18, 0.5], [3.35 * side, 1.2, -1.85], [0, -0.32 * side, 0])
      .slab(BODY, 0.14, [3, 0.6 * side, 0.3, 1.7 * side, -3.4, 1.2 * side, -4.2, 0.6 * side], 1.2)
      .box(BODY, [1.8, 0.12, 1.4], [1.4 * side, 1.5, -4.8], [0, -0.3 * side, 0])
      .cylinder(marking, 'y', 0.25, 0.12, [3.3 * side, 1.3, -1.2])
      .loft(
        BODY,
        [
          [-2.5, 0.2, 1, 1.5],
          [0.5, 0.6, 0.8, 1.7, 0.15],
          [2.2, 0.55, 0.85, 1.65, 0.15],
        ],
        0.85 * side,
      )
      .box(DARK, [0.38, 0.58, 0.06], [0.88 * side, 1.25, 2.19])
      .cylinder(DARK, 'z', 0.05, 1.4, [0.9 * side, 1.3, 2.8], 6)
      .lathe(STEEL, 'z', [-1.2, 0, -1.2, 0.09, 0.9, 0.09, 1.3, 0], [3.6 * side, 1, 0.5], 8);
  }
  return body;
}

function gear(): Bodywork {
  const body = new Bodywork();
  for (const [x, z] of [
    [0, 4],
    [-1, -1.2],
    [1, -1.2],
  ] as const) {
    body
      .box(DARK, [0.12, 0.8, 0.12], [x, 0.4, z])
      .bar(STEEL, 0.04, [x, 0.35, z], [x * 0.8, 1, z - 0.5])
      .bar(STEEL, 0.05, [x, 0.7, z], [x * 0.9, 1.1, z])
      .cylinder(DARK, 'x', 0.15, 0.2, [x, 0.12, z])
      .cylinder(STEEL, 'x', 0.07, 0.22, [x, 0.12, z], 6);
  }
  return body;
}
