import type { Shape } from '../shape.ts';
import { box, lathe } from '../solids.ts';

/** A round clock on a wall, its middle at the origin: ten past ten. */
export function clock(shape: Shape, radius: number): void {
  shape.within({ pitch: Math.PI / 2 }, () => {
    for (const [size, out, paint] of [
      [radius, 0.1, 'iron'],
      [radius * 0.86, 0.13, 'trim'],
    ] as const)
      lathe(
        shape,
        [0, 0, 0],
        [
          [size, 0],
          [size, out],
          [0, out],
        ],
        12,
        paint,
        { facets: true },
      );
  });
  for (const [roll, length] of [
    [0.95, 0.5],
    [-1.05, 0.72],
  ] as const)
    shape.within({ at: [0, 0, 0.15], roll }, () =>
      box(shape, [0, -radius * 0.1, 0], [radius * 0.1, radius * length, 0.02], 'iron', {
        without: ['back', 'top', 'bottom', 'left', 'right'],
      }),
    );
}
