import { chimney } from '../details.ts';
import { door, volume, window } from '../facade.ts';
import type { DrawModel } from '../modelKit.ts';
import { gableRoof } from '../roofs.ts';
import { box } from '../solids.ts';

const cottage: DrawModel = (shape) => {
  box(shape, [0, 0, 0], [8.2, 0.4, 7.2], 'stoneDark');
  volume(shape, [0, 0, 0], [8, 3.2, 7], 'cream', {
    front: [door(-1.6, 1, 2.2, 'teal'), window(1.8, 1, 1.8, 1.3, { shutters: 'teal' })],
    back: [window(-2, 1, 1.2, 1.3), window(2, 1, 1.2, 1.3)],
    left: [window(0, 1, 1.2, 1.3), window(0, 3.6, 0.8, 0.8)],
    right: [window(0, 1, 1.2, 1.3), window(0, 3.6, 0.8, 0.8)],
    ridge: 'x',
    rise: 2.6,
  });
  gableRoof(shape, [0, 3.2, 0], [8, 2.6, 7], 'x', 'tile');
  chimney(shape, [2.4, 4.6, -1], 1.8);
};

export const HOUSES: Readonly<Record<string, DrawModel>> = { 'building-type-a': cottage };
