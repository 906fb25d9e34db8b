// Ropes, lifebelts and flags, for places by the water.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../geometry/outline.ts';
import { lit, type Shape } from '../geometry/shape.ts';
import { lathe, repeat, tube } from '../geometry/solids.ts';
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
  lathe(shape, at, profile, 12, lit(color, at[1], at[1] + height, 0.55, 1), { facets: true });
}

/** Red and white, facing +Z; `at` is its middle. */
export function lifebelt(shape: Shape, at: Vector3Tuple, radius = 0.34, color: ColorName = 'red'): void {
  const segments = 4;
  const tyre = radius * 0.24;
  const arc = (from: number, to: number): readonly Vector3Tuple[] =>
    Array.from({ length: segments }, (_, n) => {
      const angle = from + ((to - from) * n) / (segments - 1);
      return [Math.sin(angle) * (radius - tyre), Math.cos(angle) * (radius - tyre), 0];
    });
  const band = 0.24;
  shape.within({ at }, () =>
    repeat(4, 0, (3 * Math.PI) / 2, (angle) => {
      tube(shape, arc(angle - band, angle + band), tyre * 1.06, 6, color);
      tube(shape, arc(angle + band, angle + Math.PI / 2 - band), tyre, 6, 'trim');
    }),
  );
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
