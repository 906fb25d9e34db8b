// Bicycles in a rack between two bollards.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../../geometry/outline.ts';
import type { Shape } from '../../geometry/shape.ts';
import { box, lathe, rod, tube } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import type { ColorName } from '../../palette/colors.ts';

/**
 * Draws two bicycles, a rack of three arches and a bollard at either end. A bicycle is built
 * upright around its own origin on the ground and then turned, tilted and moved as a whole by one
 * frame. Its tubes join because they share named points such as the pedals and the head. WHEEL is
 * both the height of the axles and the base of the tyre's radius, so a change keeps the wheels on
 * the ground, but the spokes and the frame have fixed numbers.
 */
const WHEEL = 0.34;

/** A ring of `radius` around the x axis. */
const hoop = (radius: number, z: number, sides: number): Vector3Tuple[] =>
  Array.from({ length: sides + 1 }, (_, n) => {
    // There is one point more than there are sides; the last falls on the first and closes the
    // ring.
    const angle = (n / sides) * 2 * Math.PI;
    return [0, WHEEL + radius * Math.cos(angle), z + radius * Math.sin(angle)];
  });

/** Its front wheel towards +Z. */
function bicycle(shape: Shape, at: Vector3Tuple, yaw: number, color: ColorName): void {
  const [rear, front]: readonly [Vector3Tuple, Vector3Tuple] = [
    [0, WHEEL, -0.52],
    [0, WHEEL, 0.52],
  ];
  const pedals: Vector3Tuple = [0, 0.3, -0.08];
  const saddle: Vector3Tuple = [0, 0.86, -0.24];
  const bars: Vector3Tuple = [0, 0.98, 0.32];
  const head: Vector3Tuple = [0, 0.78, 0.38];
  // The tilt of about 5 degrees turns around the ground below the frame, so the tyres stay down.
  shape.within({ at, yaw, roll: 0.08 }, () => {
    for (const [, , z] of [rear, front]) {
      tube(shape, hoop(WHEEL - 0.02, z, 12), 0.025, 4, 'rubber');
      // Two rods through the hub, one level and one upright, make four spokes. They end at 0.31,
      // inside the tyre's ring of 0.32.
      for (const [y, dz] of [
        [0, 1],
        [1, 0],
      ] as const)
        rod(
          shape,
          [0, WHEEL - y * 0.31, z - dz * 0.31],
          [0, WHEEL + y * 0.31, z + dz * 0.31],
          0.006,
          3,
          'steel',
        );
    }
    // The point at 0.74 lies on the tube from pedals to saddle, and the head lies on the one from
    // the front axle to the bars. Moving either end means moving those points too.
    for (const [from, to] of [
      [pedals, saddle],
      [pedals, head],
      [[0, 0.74, -0.2], head],
      [rear, pedals],
      [rear, [0, 0.74, -0.2]],
      [front, bars],
    ] as const)
      rod(shape, from, to, 0.02, 5, color);
    box(shape, [0, 0.85, -0.26], [0.14, 0.06, 0.26], 'timberDark');
    rod(shape, [-0.27, 0.99, 0.28], [0.27, 0.99, 0.28], 0.018, 5, 'rubber');
    box(shape, [0, 0.78, 0.56], [0.34, 0.22, 0.26], 'timber');
  });
}

export const bicycles: DrawModel = (shape) => {
  const bollard: readonly Point2[] = [
    [0.09, 0],
    [0.08, 0.82],
    [0.1, 0.86],
    [0.07, 0.98],
    [0, 1.02],
  ];
  // The bollard is about 0.082 wide in radius here, so the band lies some 0.006 outside it.
  const collar: readonly Point2[] = [
    [0.088, 0.66],
    [0.087, 0.76],
  ];
  for (const x of [-1.15, 1.15]) {
    lathe(shape, [x, 0, 0.1], bollard, 8, 'rubber');
    lathe(shape, [x, 0, 0.1], collar, 8, 'trim');
  }
  for (const x of [-0.75, 0, 0.75]) {
    const arch: readonly Vector3Tuple[] = [
      [x, 0, 0.1],
      [x, 0.6, 0.1],
      [x, 0.72, 0.2],
      [x, 0.72, 0.5],
      [x, 0.6, 0.6],
      [x, 0, 0.6],
    ];
    tube(shape, arch, 0.025, 5, 'steel');
  }
  // Both stand 0.15 beside an arch, and the third arch stays empty.
  bicycle(shape, [-0.6, 0, 0.05], 0.08, 'red');
  bicycle(shape, [0.15, 0, 0.1], -0.06, 'teal');
};
