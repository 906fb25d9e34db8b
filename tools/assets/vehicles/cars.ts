// The car and the pickup.
import { type Bodywork, SIDES } from '#client/models/vehicles/bodywork.ts';
import { CHASSIS } from '#content/projects/vehicles/groundPresets.ts';
import { cabin } from './cabin.ts';
import { AMBER, arch, CREAM, DARK, fender, HEADLAMP, METAL, TAIL_LAMP, wheel } from './fittings.ts';
import { type ModelTree, ORIGIN } from './modelTree.ts';

const BONNET = 0xb86448;
const [SILL, BELT] = [0.42, 1.02];

/** The wheels and headlamps of a wheeled preset. Returns the axles' positions. */
export function runningGear(tree: ModelTree, kind: keyof typeof CHASSIS, hubColor?: number): number[] {
  const { width, length, radius } = CHASSIS[kind];
  const axles = Object.entries({ F: 0.32 * length, R: -0.32 * length, ...(kind === 'apc' && { M: 0 }) });
  for (const side of SIDES) {
    for (const [axle, z] of axles) {
      wheel(
        tree,
        `wheel_${axle}${side < 0 ? 'L' : 'R'}`,
        [0.51 * width * side, radius, z],
        radius,
        0.24,
        hubColor,
      );
    }
    const at = [0.33 * width * side, 0.9, length / 2 + 0.02] as const;
    tree.piece(`headlamp-${side}`, at, { finish: 'headlamp' }).box(HEADLAMP, [0.28, 0.18, 0.035], at);
  }
  return axles.map(([, z]) => z);
}

/** `paint` replaces the colour of the whole body. */
export function car(tree: ModelTree, kind: 'car' | 'pickup', paint?: number): void {
  const { width, length, radius } = CHASSIS[kind];
  const isCar = kind === 'car';
  const color = paint ?? (isCar ? 0xc76b4f : 0x9f6148);
  const [end, axle] = [length / 2, 0.32 * length];
  const [back, front] = isCar ? [-1.125, 0.925] : [-0.45, 1.35];
  tree.node('body');

  const chassis = tree.piece('chassis', [0, 0.72, 0]);
  const arches = [...arch(-axle, SILL, radius + 0.07), ...arch(axle, SILL, radius + 0.07)];
  const flank = [
    -end,
    SILL,
    ...arches,
    end,
    SILL,
    end,
    BELT - 0.06,
    end - 0.06,
    BELT,
    0.06 - end,
    BELT,
    -end,
    BELT - 0.06,
  ];
  for (const side of SIDES) chassis.plate(color, 0.16, flank, (width / 2 - 0.08) * side);
  for (const [from, to] of [
    [-end, back],
    [front, end],
  ] as const) {
    chassis
      .box(color, [width - 0.1, 0.14, to - from], [0, BELT - 0.07, (from + to) / 2])
      .box(color, [width - 0.1, 0.56, 0.2], [0, 0.7, from < 0 ? 0.1 - end : end - 0.1]);
  }
  tree.piece('bonnet', [0, 1.08, end - 0.7]).loft(paint ?? BONNET, [
    [Math.max(end - 1.35, front - 0.05), 0.94 * width, 0.92, 1.2],
    [end - 0.3, 0.94 * width, 0.92, 1.14],
    [end - 0.05, 0.88 * width, 0.92, 1.05, 0.05],
  ]);

  const trim = tree.piece('trim', ORIGIN, { finish: 'matte' });
  cabin(tree, trim, {
    color,
    roofColor: isCar ? CREAM : color,
    width: 0.86 * width,
    heights: [0.94, 1.17, 1.66],
    back,
    front,
    rake: [isCar ? 0.32 : 0.08, 0.36],
    seat: [0.38, 0.6, front - 0.85],
    recline: 0.36,
  });
  if (isCar)
    chassis.loft(color, [
      [0.04 - end, 0.88 * width, 0.92, 1.06],
      [0.25 - end, 0.92 * width, 0.92, 1.14],
      [back + 0.05, 0.92 * width, 0.92, 1.17],
    ]);
  else bed(tree, color);
  const tailLamps = tree.piece('tail-lamps', ORIGIN, { finish: 'tailLamp' });
  for (const side of SIDES) tailLamps.box(TAIL_LAMP, [0.34, 0.14, 0.05], [0.35 * width * side, 0.88, -end]);
  bodyTrim(trim, kind, front, runningGear(tree, kind));
}

function bed(tree: ModelTree, color: number): void {
  const floor = tree
    .piece('bed-floor', [0, 1.05, -1.55], { finish: 'matte' })
    .box(DARK, [1.72, 0.1, 1.6], [0, 1.05, -1.55]);
  for (let x = -0.6; x < 0.7; x += 0.3) floor.box(DARK, [0.08, 0.04, 1.5], [x, 1.11, -1.55]);
  for (const side of SIDES) {
    const at = [0.91 * side, 1.22, -1.4] as const;
    tree
      .piece(`bed-rail-${side}`, at)
      .box(color, [0.13, 0.42, 1.85], at)
      .box(DARK, [0.16, 0.04, 1.85], [at[0], 1.44, -1.4]);
  }
  tree
    .piece('tailgate', [0, 1.22, -2.38])
    .box(color, [1.95, 0.42, 0.12], [0, 1.22, -2.38])
    .box(DARK, [0.3, 0.06, 0.12], [0, 1.32, -2.4]);
}

function bodyTrim(
  trim: Bodywork,
  kind: 'car' | 'pickup',
  cabinFront: number,
  axles: readonly number[],
): void {
  const { width, length, radius } = CHASSIS[kind];
  const end = length / 2;
  trim
    .box(DARK, [width - 0.3, 0.26, length - 0.3], [0, 0.39, 0])
    .box(DARK, [width * 0.44, 0.24, 0.05], [0, 0.86, end])
    .cylinder(METAL, 'z', 0.045, 0.3, [0.5, 0.33, 0.05 - end], 8);
  for (const y of [0.8, 0.86, 0.92]) trim.box(METAL, [width * 0.41, 0.02, 0.07], [0, y, end]);
  for (const z of axles) trim.box(DARK, [width - 0.32, 0.44, 1], [0, 0.68, z + Math.sign(z) * 0.08]);
  for (const side of SIDES) {
    const x = (width / 2) * side;
    trim
      .box(DARK, [width + 0.08, 0.22, 0.24], [0, 0.5, (end - 0.03) * side])
      .box(CREAM, [0.42, 0.12, 0.02], [0, 0.51, (end + 0.09) * side])
      .box(DARK, [0.18, 0.16, 0.64 * length - 1], [x * 0.94, 0.39, 0])
      .box(AMBER, [0.2, 0.06, 0.04], [0.33 * width * side, 0.73, end + 0.005])
      .box(METAL, [0.04, 0.04, 0.18], [x, 0.9, cabinFront - 1.1]);
    for (const z of [cabinFront - 1.3, cabinFront - 0.3]) trim.box(DARK, [0.008, 0.5, 0.015], [x, 0.73, z]);
    for (const z of axles) fender(trim, DARK, [x + 0.04 * side, SILL, z], radius + 0.08, 0.22);
  }
}
