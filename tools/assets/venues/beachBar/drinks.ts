// What a beach bar sells.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../../geometry/outline.ts';
import { lit, type Shape } from '../../geometry/shape.ts';
import { lathe, rod } from '../../geometry/solids.ts';
import type { ColorName } from '../../palette/colors.ts';

export function bottle(shape: Shape, at: Vector3Tuple, height: number, color: ColorName): void {
  // The heights scale with `height` but the radii don't, so a taller bottle is slimmer. At 0.3 the
  // straight wall ends at 0.165 and the neck begins at 0.225.
  const profile: readonly Point2[] = [
    [0.045, 0],
    [0.045, height * 0.55],
    [0.018, height * 0.75],
    [0, height],
  ];
  lathe(shape, at, profile, 4, color);
}

/** A tall glass with a straw. */
export function cocktail(shape: Shape, at: Vector3Tuple, color: ColorName): void {
  const [x, y, z] = at;
  // The last point returns to the axis just below the rim, at 0.165 against 0.17, which closes the
  // glass with a shallow dip.
  const profile: readonly Point2[] = [
    [0.035, 0],
    [0.05, 0.17],
    [0, 0.165],
  ];
  lathe(shape, at, profile, 6, lit(color, y, y + 0.17, 0.7, 1));
  rod(shape, [x, y + 0.1, z], [x + 0.05, y + 0.27, z + 0.01], 0.008, 3, 'white');
}

export function pineapple(shape: Shape, [x, y, z]: Vector3Tuple): void {
  const body: readonly Point2[] = [
    [0.06, 0],
    [0.1, 0.07],
    [0.095, 0.18],
    [0.03, 0.25],
  ];
  lathe(shape, [x, y, z], body, 7, lit('ochre', y, y + 0.25, 0.7, 1), { facets: true });
  for (let leaf = 0; leaf < 6; leaf++) {
    // Six turns of 1.05 rad, just over 60°, spread the leaves evenly. They start 0.02 below the
    // top of the body, so no gap shows.
    shape.within({ at: [x, y + 0.23, z], yaw: leaf * 1.05 }, () => {
      const blade: readonly Vector3Tuple[] = [
        [-0.03, 0, 0.01],
        [0.03, 0, 0.01],
        [0, 0.2, 0.09],
      ];
      shape.face(blade, 'leafDeep');
      shape.face(blade.toReversed(), 'leaf');
    });
  }
}
