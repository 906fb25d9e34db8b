/*
 * Draws a clock from flat layers stacked towards the viewer: rim, dial at 0.13, hands at 0.16.
 */
import { plate } from '../buildings/glass.ts';
import { deck } from '../buildings/plan.ts';
import { circle } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import { prism } from '../geometry/solids.ts';

/** A wall clock centred on the origin, showing ten past ten. */
export function clock(shape: Shape, radius: number): void {
  // Solids rise along y, so the pitch turns them to face forwards.
  shape.within({ pitch: Math.PI / 2 }, () => {
    prism(shape, circle(radius, 10), 0, 0.1, 'iron');
    deck(shape, circle(radius * 0.86, 10), 0.13, 'trim');
  });
  // The shorter hour hand turns 54 degrees left, the minute hand 60 right.
  for (const [roll, length] of [
    [0.95, 0.5],
    [-1.05, 0.72],
  ] as const)
    shape.within({ roll }, () =>
      plate(shape, [-radius * 0.06, -radius * 0.1], [radius * 0.06, radius * length], 0.16, 'iron'),
    );
}
