// The rowboat and the motorboat.
import { type Bodywork, SIDES } from '#client/models/vehicles/bodywork.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { CREAM, DARK, GLASS, METAL, steeringWheel, TAIL_LAMP } from './fittings.ts';
import { type ModelTree, ORIGIN } from './modelTree.ts';

const STYLES = {
  rowboat: { length: 5, floor: 0x9b704b, wall: 0x9b704b, accent: 0x765437, planks: 3, finish: 'matte' },
  motorboat: { length: 5.4, floor: 0xd1d7da, wall: 0xe6e1d4, accent: 0x425c75, planks: 1, finish: 'paint' },
} as const;
const DECK = 0xb38c54;
/** Radians by which the bow's sides close. */
const BOW_ANGLE = 0.72;

export function boat(tree: ModelTree, kind: keyof typeof STYLES): void {
  const { length, floor, wall, accent, planks, finish } = STYLES[kind];
  const end = length / 2;
  const stem = end + 1.08;
  /** A planked wall, capped by a gunwale at the same height all round. */
  const side = (name: string, [w, h, d]: Vector3Tuple, [x, y, z]: Vector3Tuple, yaw = 0): void => {
    const body = tree.piece(name, [x, y, z], { finish });
    for (let row = 0; row < planks; row++) {
      body.box(wall, [w, h / planks, d], [x, y + ((row + 0.5) / planks - 0.5) * h, z], [0, yaw, 0]);
    }
    body.box(accent, [w + 0.07, 0.11, d + 0.07], [x, 0.73, z], [0, yaw, 0]);
  };
  tree.node('body');
  const hull = tree
    .piece('hull-floor', ORIGIN, { finish })
    .slab(floor, 0.22, [-end, -0.95, end, -0.95, stem - 0.05, 0, end, 0.95, -end, 0.95])
    .loft(accent, [
      [-end, 1.9, -0.3, 0.1, 0.25],
      [end - 0.1, 1.9, -0.3, 0.1, 0.25],
      [stem - 0.1, 0.1, -0.1, 0.1],
    ])
    .cylinder(accent, 'y', 0.14, 0.98, [0, 0.37, stem - 0.05], 8);
  for (let x = -0.75; x < 0.8; x += 0.3) hull.box(DECK, [0.28, 0.09, length - 0.2], [x, 0.155, 0]);
  for (const s of SIDES) {
    side(`hull-side-${s}`, [0.18, 0.85, length], [s, 0.32, 0]);
    side(`bow-${s}`, [0.18, 0.8, 1.42], [0.54 * s, 0.3, end + 0.49], -BOW_ANGLE * s);
  }
  side('stern', [2, 0.8, 0.18], [0, 0.3, -end]);
  tree
    .piece('seat', [0, 0.45, -0.9], { finish })
    .box(accent, [1.8, 0.12, 0.5], [0, 0.45, -0.9])
    .box(CREAM, [0.9, 0.12, 0.46], [0, 0.56, -0.9]);
  const foredeck = end - 0.4;
  const trim = kind === 'rowboat' ? accent : wall;
  hull
    .slab(trim, 0.08, [foredeck, -0.92, end, -0.92, stem - 0.1, 0, end, 0.92, foredeck, 0.92], 0.68)
    // These close off the ends, where the sea's surface is not cut out of the hull.
    .box(trim, [1.82, 0.52, 0.06], [0, 0.42, foredeck + 0.03])
    .box(trim, [1.82, 0.42, 0.22], [0, 0.38, -end + 0.2]);
  if (kind === 'rowboat') oars(tree, hull, accent);
  else outboard(tree, hull, accent);
}

/** Metres from an oar's pivot up to its shaft, on the gunwale, and its slope down to the water in radians. */
const OAR = { lift: 0.17, slope: 0.3 };

function oars(tree: ModelTree, hull: Bodywork, accent: number): void {
  for (const side of SIDES) {
    const name = side < 0 ? 'oarL' : 'oarR';
    tree.node(name, [side, 0.65, -0.4]);
    const half = (-side * OAR.slope) / 2;
    tree.node(`${name}-slope`, [0, OAR.lift, 0], name).setRotation([0, 0, Math.sin(half), Math.cos(half)]);
    const options = { parent: `${name}-slope`, finish: 'matte' } as const;
    tree
      .piece(`${name}-shaft`, [0.65 * side, 0, 0], options)
      .cylinder(0xc4a06a, 'x', 0.035, 2.6, [0.65 * side, 0, 0], 8);
    const blade = [0.03, 1.525, 0.15, 1.7, 0.15, 2.075, -0.15, 2.075, -0.15, 1.7, -0.03, 1.525];
    tree.piece(`${name}-blade`, [1.8 * side, 0, 0], options).slab(
      DECK,
      0.08,
      blade.map((value, i) => (i % 2 ? value * side : value)),
    );
    hull.cylinder(METAL, 'x', 0.07, 0.28, [side, 0.65 + OAR.lift, -0.4], 8);
    for (const z of [-1.8, 0.4, 1.5]) hull.box(accent, [0.07, 0.55, 0.1], [0.89 * side, 0.44, z]);
  }
}

function outboard(tree: ModelTree, hull: Bodywork, accent: number): void {
  tree.piece('windshield', [0, 0.85, 0.5], { finish: 'glass' }).box(GLASS, [1.7, 0.55, 0.06], [0, 0.85, 0.5]);
  hull
    .bar(METAL, 0.025, [-0.88, 0.6, 0.5], [-0.86, 1.13, 0.5], [0.86, 1.13, 0.5], [0.88, 0.6, 0.5])
    .box(accent, [1.8, 0.14, 0.3], [0, 0.56, 0.45]);
  // On a post between the driver's knees, because whoever gets up stands before the wheel.
  steeringWheel(hull, [0, 1, -0.35], [0, 0.2, -0.3]);
  for (const side of SIDES) {
    hull
      .box(accent, [0.02, 0.1, 5.3], [1.09 * side, 0.52, 0])
      .box(side > 0 ? TAIL_LAMP : 0x3fae62, [0.08, 0.07, 0.14], [side, 0.81, 2.55])
      .bar(
        METAL,
        0.02,
        [side, 0.78, 1],
        [side, 1, 1.2],
        [0.98 * side, 1, 2.7],
        [0, 1.02, 3.75],
        [0, 0.8, 3.72],
      );
  }
  tree.node('motor', [0, 0.2, -2.9]);
  tree
    .piece('outboard-cover', [0, 0.1, 0], { parent: 'motor' })
    .box(DARK, [0.3, 0.65, 0.4], [0, 0.1, 0])
    .loft(DARK, [
      [-0.36, 0.36, 0.42, 0.72],
      [-0.2, 0.5, 0.38, 0.85],
      [0.275, 0.5, 0.38, 0.82],
    ])
    .box(TAIL_LAMP, [0.51, 0.05, 0.44], [0, 0.58, 0.04])
    .plate(DARK, 0.1, [0.12, -0.2, 0.1, -0.6, -0.1, -0.78, -0.16, -0.2]);
  tree.node('propeller', [0, -0.55, -0.2], 'motor');
  const blades = tree
    .piece('propeller-blade', ORIGIN, { parent: 'propeller' })
    .cylinder(METAL, 'z', 0.06, 0.14, ORIGIN, 8);
  for (const side of SIDES) blades.box(METAL, [0.3, 0.12, 0.02], [0.175 * side, 0, 0], [0.5 * side, 0, 0]);
}
