import { circle } from '../outline.ts';
import { deck } from '../plan.ts';
import type { Shape } from '../shape.ts';
import { prism } from '../solids.ts';
import { plate } from '../storeys.ts';

/** A round clock on a wall, its middle at the origin: ten past ten. */
export function clock(shape: Shape, radius: number): void {
  shape.within({ pitch: Math.PI / 2 }, () => {
    prism(shape, circle(radius, 10), 0, 0.1, 'iron');
    deck(shape, circle(radius * 0.86, 10), 0.13, 'trim');
  });
  for (const [roll, length] of [
    [0.95, 0.5],
    [-1.05, 0.72],
  ] as const)
    shape.within({ roll }, () =>
      plate(shape, [-radius * 0.06, -radius * 0.1], [radius * 0.06, radius * length], 0.16, 'iron'),
    );
}
