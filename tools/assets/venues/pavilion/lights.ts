import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../../geometry/outline.ts';
import type { Shape } from '../../geometry/shape.ts';
import { lathe, rod } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';

/** A small lamp that hangs from `at`. */
export function bulb(shape: Shape, at: Vector3Tuple): void {
  const glass: readonly Point2[] = [
    [0, -0.14],
    [0.05, -0.08],
    [0.02, 0],
  ];
  lathe(shape, at, glass, 4, 'room');
}

/** Lights on a sagging string of 6.4 m, hung up at both ends at height 0.5. */
export const lights: DrawModel = (shape) => {
  const [half, sag, parts] = [3.2, 0.36, 10];
  const point = (n: number): Vector3Tuple => {
    const x = (n / parts) * 2 - 1;
    return [x * half, 0.5 - sag * (1 - x * x), 0];
  };
  for (let n = 0; n < parts; n++) {
    rod(shape, point(n), point(n + 1), 0.008, 3, 'rubber');
    if (n > 0) bulb(shape, point(n));
  }
};
