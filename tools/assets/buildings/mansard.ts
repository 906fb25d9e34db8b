// Mansard roofs and dormers.
import type { Vector3Tuple } from '#core/vector.ts';
import { counterClockwise, inset, type Point2 } from '../geometry/outline.ts';
import { colorOf, lit, type Paint, type Shape } from '../geometry/shape.ts';
import { box } from '../geometry/solids.ts';
import { wall } from './facade.ts';
import { type Opening, window } from './openings.ts';
import { deck, moulding } from './plan.ts';
import { gableRoof } from './roofs.ts';

/** Steep slopes around a plan, with a flat top. */
export function mansard(
  shape: Shape,
  outline: readonly Point2[],
  y: number,
  height: number,
  paint: Paint,
  lean = height * 0.35,
): void {
  // Points are distance outwards and height. The foot overhangs the plan by 0.2 and the top ends
  // 0.2 - lean from it, so the rim below must be inset by lean - 0.2. At height 3 the default lean
  // is 1.05 and the inset 0.85.
  const profile: readonly Point2[] = [
    [0.2, 0],
    [0.2 - lean, height],
  ];
  moulding(shape, outline, y, profile, lit(colorOf(paint), y, y + height, 0.82, 1));
  const rim = inset(counterClockwise(outline), lean - 0.2);
  const edge: readonly Point2[] = [
    [0, 0],
    [0.1, 0.04],
    [0.1, 0.16],
    [-0.2, 0.16],
  ];
  moulding(shape, rim, y + height, edge, 'trim');
  // The deck lies 0.06 below the top of the trim, which therefore stands up around it.
  deck(shape, rim, y + height + 0.1, 'gravel');
}

/** A dormer window that faces +Z and extends `depth` back into the slope. */
export function dormer(
  shape: Shape,
  at: Vector3Tuple,
  [width, height, depth]: Vector3Tuple,
  roof: Paint,
  cheeks: Paint = 'trim',
  opening: Opening = window(0, 0.15, width - 0.4, height - 0.3, { sill: false }),
): void {
  shape.within({ at }, () => {
    // Wall and roof share this rise, so the gable's peak fits under the ridge: 0.6 for a width of
    // 1.5.
    const rise = width * 0.4;
    wall(shape, width, height, cheeks, { openings: [opening], gable: rise });
    // Only the two cheeks are drawn; the wall above already forms the front.
    box(shape, [0, 0, -depth / 2], [width, height, depth], cheeks, {
      without: ['front', 'back', 'top', 'bottom'],
    });
    gableRoof(shape, [0, height, -depth / 2], [width, rise, depth], 'z', roof, {
      eaves: 0.16,
      verge: 0.16,
      thickness: 0.1,
      courses: 2,
    });
  });
}
