// Ropes, lifebelts and flags, for places by the water.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { lathe } from '../geometry/solids.ts';
import type { ColorName } from '../palette/colors.ts';

/** A coil that lies flat, of `turns` layers. */
export function ropeCoil(
  shape: Shape,
  at: Vector3Tuple,
  { radius = 0.34, turns = 3, rope = 0.07, color = 'straw' as ColorName } = {},
): void {
  const hole = radius * 0.45;
  const outside = Array.from({ length: turns }, (_, n): readonly Point2[] => [
    [radius - rope * 0.4, n * rope],
    [radius, (n + 0.5) * rope],
  ]).flat();
  const height = turns * rope;
  const profile: readonly Point2[] = [...outside, [radius - rope * 0.4, height], [hole, height], [hole, 0]];
  lathe(shape, at, profile, 9, lit(color, at[1], at[1] + height, 0.55, 1), { facets: true });
}

/** The side of a lifebelt's section that touches the wall. */
const BELT_BACK = 3;

/** A ring in four red and four white parts that faces +Z, open at its back; `at` is its middle. */
export function lifebelt(shape: Shape, at: Vector3Tuple, radius = 0.36): void {
  const [segments, sides, thickness] = [16, 5, 0.075];
  const normal = (segment: number, side: number): Vector3Tuple => {
    const [turn, tilt] = [(segment / segments) * 2 * Math.PI, (side / sides) * 2 * Math.PI];
    return [Math.cos(tilt) * Math.cos(turn), Math.cos(tilt) * Math.sin(turn), Math.sin(tilt)];
  };
  const corner = (segment: number, side: number): Vector3Tuple => {
    const turn = (segment / segments) * 2 * Math.PI;
    const [x, y, z] = normal(segment, side);
    return [
      at[0] + Math.cos(turn) * radius + x * thickness,
      at[1] + Math.sin(turn) * radius + y * thickness,
      at[2] + z * thickness,
    ];
  };
  for (let segment = 0; segment < segments; segment++) {
    for (let side = 0; side < sides; side++) {
      if (side === BELT_BACK) continue;
      const corners = [
        [segment, side],
        [segment + 1, side],
        [segment + 1, side + 1],
        [segment, side + 1],
      ] as const;
      shape.face(
        corners.map((place) => corner(...place)),
        segment % 4 < 2 ? 'red' : 'white',
        corners.map((place) => normal(...place)),
      );
    }
  }
}

/** A flag that hangs from a line, seen from both sides: two halves of different colours. */
export function signalFlag(
  shape: Shape,
  [x, y, z]: Vector3Tuple,
  [width, height]: Point2,
  [first, second]: readonly [ColorName, ColorName],
): void {
  const half = (from: number, to: number, color: ColorName) => {
    const cloth: readonly Vector3Tuple[] = [
      [from, y - height, z + 0.04],
      [to, y - height, z + 0.04],
      [to, y, z],
      [from, y, z],
    ];
    shape.face(cloth, color);
    shape.face(cloth.toReversed(), { color, shade: 0.85 });
  };
  half(x - width / 2, x, first);
  half(x, x + width / 2, second);
}
