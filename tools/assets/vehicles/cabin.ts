// The hollow, glazed passenger compartment of cars and pickups.
import { strap } from '#client/models/meshBuilder/solids.ts';
import { type Bodywork, SIDES } from '#client/models/vehicles/bodywork.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { DARK, GLASS, seat, steeringWheel } from './fittings.ts';
import type { ModelTree } from './modelTree.ts';

interface Cabin {
  readonly color: number;
  readonly roofColor: number;
  readonly width: number;
  /** Heights of the walls' foot, the windows' sill and the roof. */
  readonly heights: readonly [foot: number, sill: number, roof: number];
  readonly back: number;
  readonly front: number;
  /** How far the roof's ends are set in from those. */
  readonly rake: readonly [back: number, front: number];
  /** The passenger's seat; the driver's is mirrored. */
  readonly seat: Vector3Tuple;
  readonly recline: number;
}

const PILLAR = 0.08;

export function cabin(tree: ModelTree, trim: Bodywork, spec: Cabin): void {
  const { color, width, back, front } = spec;
  const [foot, sill, roof] = spec.heights;
  const [roofBack, roofFront] = [back + spec.rake[0], front - spec.rake[1]];
  const [middle, eave, wall] = [(back + front) / 2, roof - 0.05, width / 2 - 0.03];
  const pane = (z0: number, z1: number, top0: number, top1: number) => [
    z0,
    sill,
    z1,
    sill,
    top1,
    eave - 0.04,
    top0,
    eave - 0.04,
  ];
  const post = spec.seat[2] - 0.5;
  const rear = [back + PILLAR * 1.5, roofBack + PILLAR] as const;
  const door = (z0: number, top0: number) => pane(z0, front - PILLAR, top0, roofFront - PILLAR / 2);
  const windows =
    post - back > 0.5
      ? [pane(rear[0], post, rear[1], post), door(post + PILLAR, post + PILLAR)]
      : [door(rear[0] + PILLAR, rear[1] + PILLAR)];

  const shell = tree
    .piece('cabin', [0, (foot + roof) / 2, middle])
    .box(
      spec.roofColor,
      [width, 0.08, roofFront - roofBack + 0.08],
      [0, roof - 0.04, (roofFront + roofBack) / 2],
    )
    .box(color, [width - 0.02, sill - foot, 0.08], [0, (foot + sill) / 2, back + 0.04]);
  const outline = [back, foot, front, foot, front, sill, roofFront, eave, roofBack, eave, back, sill];
  const screen = (z: number, top: number) => strap([z, sill, top, eave], 0.02);
  const glass = { finish: 'glass' } as const;
  tree
    .piece('windshield', [0, roof - 0.27, front + 0.025], glass)
    .plate(GLASS, width - 0.1, screen(front - 0.02, roofFront - 0.02));
  tree
    .piece('rear-window', [0, roof - 0.27, back], glass)
    .plate(GLASS, width - 0.1, screen(back + 0.03, roofBack + 0.03));
  for (const side of SIDES) {
    shell.plate(color, 0.06, outline, wall * side, windows);
    const window = tree.piece(`window-${side}`, [wall * side, roof - 0.26, middle], glass);
    for (const opening of windows) window.plate(GLASS, 0.012, opening, wall * side);
    trim
      .bar(DARK, 0.018, [wall * side, sill, front - 0.15], [(wall + 0.2) * side, sill + 0.06, front - 0.15])
      .box(DARK, [0.17, 0.13, 0.07], [(wall + 0.24) * side, sill + 0.08, front - 0.15]);
    seat(tree, trim, side < 0 ? 0 : 1, [spec.seat[0] * side, spec.seat[1], spec.seat[2]], spec.recline);
  }
  trim.box(DARK, [width - 0.14, 0.22, 0.3], [0, sill - 0.08, front - 0.16]);
  steeringWheel(trim, [-spec.seat[0], sill - 0.03, front - 0.45]);
}
