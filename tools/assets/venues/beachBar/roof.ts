import { lettering } from '../../buildings/lettering.ts';
import type { Shape } from '../../geometry/shape.ts';
import { beam } from '../../geometry/solids.ts';
import type { DrawModel } from '../../modelKit.ts';
import { lightString } from '../fixtures.ts';
import { lifebelt } from '../rigging.ts';
import { post } from './bamboo.ts';
import { surfboard } from './boards.ts';
import { flagMast, highChair } from './lifeguards.ts';
import { thatchRoof } from './thatch.ts';

/** Half the outline of the house, and the top of its parapet above the terrace, in metres. */
const HALF = 3.5;
const PARAPET = 1.13;
const SHADE = { height: 2.45, from: -3.1, to: 0.35 };

/** Thatch over the rear half of the terrace. */
function sunRoof(shape: Shape): void {
  const { height, from, to } = SHADE;
  for (const x of [-3.28, 3.28]) {
    for (const z of [from - 0.18, to - 0.1]) post(shape, [x, 0, z], height + 0.15, 0.09);
    beam(shape, [x, height, from - 0.3], [x, height, to + 0.2], [0.12, 0.12], 'straw');
  }
  for (const z of [from - 0.18, to - 0.1])
    beam(shape, [-3.6, height + 0.05, z], [3.6, height + 0.05, z], [0.1, 0.1], 'straw');
  shape.within({ at: [0, height, (from + to) / 2] }, () => thatchRoof(shape, [7.8, 4.15], 2, 3.2, 5));
  lightString(shape, [-3.2, height, to], [0, height, to], 8);
  lightString(shape, [0, height, to], [3.2, height, to], 8);
}

/** A surfboard on the parapet with the bar's name. */
function sign(shape: Shape, width: number): void {
  shape.within({ at: [0, 0.56, HALF + 0.08] }, () => {
    shape.within({ at: [width / 2, 0, 0], roll: Math.PI / 2 }, () =>
      surfboard(shape, { length: width, width: 1.1, color: 'red', stripe: 'red' }),
    );
    lettering(shape, [0, -0.24, 0.055], 'BEACH BAR', 0.48, 'room');
  });
}

/** Stands on the terrace, and reaches equally far to all sides of the house, as models are placed by their middle. */
export const roof: DrawModel = (shape) => {
  sunRoof(shape);
  sign(shape, 5.6);
  shape.within({ yaw: Math.PI }, () => sign(shape, 5.6));
  shape.within({ yaw: -Math.PI / 2 }, () => {
    for (const x of [-2.35, 2.35]) lifebelt(shape, [x, 0.55, HALF + 0.08], 0.38);
    lettering(shape, [0, 0.36, HALF + 0.04], 'LIFEGUARD', 0.42, 'red');
  });
  shape.within({ at: [0, 0, 2.45] }, () => highChair(shape));
  shape.within({ at: [-HALF + 0.12, PARAPET, HALF - 0.12] }, () => flagMast(shape, 4.2));
};
