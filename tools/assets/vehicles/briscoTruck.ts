// A stubby farm pickup with round wings and a timber bed.
import { type Bodywork, SIDES } from '#client/models/vehicles/bodywork.ts';
import { cabin } from './cabin.ts';
import { AMBER, arch, CREAM, DARK, HEADLAMP, METAL, TAIL_LAMP, wheel } from './fittings.ts';
import { ModelTree, ORIGIN } from './modelTree.ts';

const TEAL = 0x1f8789;
const WING = 0x17666a;
const TIMBER = 0xc09467;
const SCALE = 1.5;
const AXLES = { front: 0.857 * SCALE, back: -0.657 * SCALE };
const RADIUS = 0.45;

export function briscoTruckModel(): Promise<Uint8Array> {
  const tree = new ModelTree(SCALE);
  tree.node('body');
  const paint = tree.piece('bodywork', ORIGIN);
  const trim = tree.piece('trim', ORIGIN, { finish: 'matte' });
  const headlamps = tree.piece('headlamps', ORIGIN, { finish: 'headlamp' });
  const tailLamps = tree.piece('tail-lamps', ORIGIN, { finish: 'tailLamp' });
  cabin(tree, trim, {
    color: TEAL,
    roofColor: CREAM,
    width: 1.76,
    heights: [1.2, 1.42, 2.05],
    back: -0.38,
    front: 1.05,
    rake: [0.05, 0.22],
    seat: [0.42, 0.9, 0.1],
    recline: 0.15,
  });
  paint.box(TEAL, [1.74, 0.75, 0.1], [0, 0.88, -0.33]).loft(TEAL, [
    [1, 1.72, 0.95, 1.44, 0.14],
    [1.3, 1.36, 0.9, 1.42, 0.16],
    [1.95, 1.2, 0.62, 1.36, 0.18],
    [2.12, 1.04, 0.62, 1.24, 0.16],
  ]);
  trim
    .box(DARK, [1.26, 0.5, 1.2], [0, 0.7, 1.35])
    .box(DARK, [1.26, 0.24, 4], [0, 0.48, 0])
    .box(DARK, [1.66, 0.14, 1.15], [0, 0.45, 0.18])
    .box(CREAM, [0.92, 0.56, 0.08], [0, 0.93, 2.11])
    .box(CREAM, [0.06, 0.03, 0.9], [0, 1.41, 1.5], [0.09, 0, 0]);
  for (let x = -0.32; x < 0.4; x += 0.16) trim.box(DARK, [0.09, 0.42, 0.04], [x, 0.93, 2.145]);
  bed(paint, trim);

  for (const side of SIDES) {
    const door = [-0.38, 0.5, 0.72, 0.5, 0.8, 0.85, 1.05, 1, 1.05, 1.24, -0.38, 1.24];
    paint.plate(TEAL, 0.1, door, 0.85 * side).box(CREAM, [0.03, 0.07, 1.36], [0.895 * side, 1.26, 0.33]);
    for (const [axle, z] of Object.entries(AXLES)) {
      wheel(
        tree,
        `wheel-${axle}-${side > 0 ? 'left' : 'right'}`,
        [0.55 * SCALE * side, RADIUS, z],
        RADIUS,
        0.32,
        CREAM,
      );
      const outer = arch(z, RADIUS, 0.68);
      const inner = arch(z, RADIUS, 0.54);
      const reversed = inner.map((_, i) => inner[inner.length - 2 - i + 2 * (i % 2)] ?? 0);
      paint.plate(WING, 0.5, [...outer, ...reversed], 0.83 * side);
    }
    paint.lathe(WING, 'z', [-0.3, 0, -0.15, 0.13, 0.05, 0.16, 0.05, 0], [0.8 * side, 1.05, 1.9]);
    headlamps.lathe(HEADLAMP, 'z', [0, 0.13, 0.04, 0.08, 0.05, 0], [0.8 * side, 1.05, 1.95]);
    tailLamps.cylinder(TAIL_LAMP, 'z', 0.08, 0.06, [0.72 * side, 0.8, -2]);
    trim
      .box(METAL, [2.1, 0.17, 0.16], [0, 0.52, side > 0 ? 2.16 : -2.02])
      .box(DARK, [0.3, 0.06, 1], [0.93 * side, 0.47, 0.15])
      .box(METAL, [0.04, 0.04, 0.18], [0.91 * side, 1.12, -0.1])
      .box(AMBER, [0.1, 0.05, 0.12], [0.4 * side, 2.07, 0.7]);
  }
  return tree.toGlb();
}

function bed(paint: Bodywork, trim: Bodywork): void {
  const [centre, length] = [-1.2, 1.56];
  paint.box(TEAL, [1.7, 0.62, 0.08], [0, 1.01, -1.96]).box(CREAM, [1, 0.14, 0.1], [0, 1.1, -1.96]);
  for (let x = -0.66; x < 0.7; x += 0.22) trim.box(TIMBER, [0.21, 0.08, length], [x, 1.04, centre]);
  trim.box(DARK, [1.26, 0.45, length], [0, 0.78, centre]);
  for (const side of SIDES) {
    const x = 0.82 * side;
    paint.plate(TEAL, 0.08, [-2, 0.7, -1.55, 0.7, -1.3, 1, -0.42, 1, -0.42, 1.32, -2, 1.32], x);
    for (const y of [1.43, 1.58]) trim.box(TIMBER, [0.04, 0.1, length], [x, y, centre]);
    for (const z of [-1.9, -1.2, -0.5]) trim.box(DARK, [0.05, 0.4, 0.06], [x + 0.035 * side, 1.45, z]);
  }
}
