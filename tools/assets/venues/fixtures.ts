// Lamps that any place can use. Their glass glows by itself, brighter at night; `frame.lamp` adds the light.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Point2 } from '../geometry/outline.ts';
import type { Shape } from '../geometry/shape.ts';
import { box, lathe, rod } from '../geometry/solids.ts';
import type { DrawModel } from '../modelKit.ts';
import type { ColorName } from '../palette/colors.ts';

/** A small bulb that hangs from `at`. */
export function bulb(shape: Shape, at: Vector3Tuple): void {
  const glass: readonly Point2[] = [
    [0, -0.14],
    [0.05, -0.08],
    [0.02, 0],
  ];
  lathe(shape, at, glass, 4, 'room');
}

/** A row of bulbs on a cable that sags by `sag` metres. */
export function lightString(
  shape: Shape,
  from: Vector3Tuple,
  to: Vector3Tuple,
  bulbs: number,
  sag = 0.18,
): void {
  const point = (part: number): Vector3Tuple => [
    from[0] + (to[0] - from[0]) * part,
    from[1] + (to[1] - from[1]) * part - 4 * sag * part * (1 - part),
    from[2] + (to[2] - from[2]) * part,
  ];
  for (let n = 0; n < bulbs; n++) {
    rod(shape, point(n / bulbs), point((n + 1) / bulbs), 0.008, 3, 'rubber');
    bulb(shape, point((n + 0.5) / bulbs));
  }
}

/** An enamel shade on a cable, 0.5 m from the ceiling to its rim. */
const hangingLamp = (shape: Shape, enamel: ColorName): void => {
  const shade: readonly Point2[] = [
    [0.24, 0],
    [0.2, 0.1],
    [0.05, 0.2],
    [0.05, 0.27],
    [0, 0.28],
  ];
  lathe(shape, [0, 0, 0], shade, 10, enamel);
  const inside: readonly Point2[] = [
    [0.05, 0.19],
    [0.2, 0.09],
    [0.235, 0],
  ];
  lathe(shape, [0, 0, 0], inside, 10, 'trim');
  const glass: readonly Point2[] = [
    [0, 0],
    [0.07, 0.03],
    [0.08, 0.1],
    [0.04, 0.18],
  ];
  lathe(shape, [0, 0, 0], glass, 8, 'room');
  rod(shape, [0, 0.27, 0], [0, 0.5, 0], 0.012, 4, 'rubber');
};

/** A glass globe on a brass rod, 0.6 m from the ceiling to its foot. */
const globeLamp: DrawModel = (shape) => {
  const globe: readonly Point2[] = [
    [0, 0],
    [0.1, 0.03],
    [0.16, 0.1],
    [0.17, 0.18],
    [0.12, 0.27],
    [0.05, 0.31],
  ];
  lathe(shape, [0, 0, 0], globe, 12, 'room');
  const cap: readonly Point2[] = [
    [0.07, 0.28],
    [0.06, 0.34],
    [0, 0.36],
  ];
  lathe(shape, [0, 0, 0], cap, 8, 'ochre');
  rod(shape, [0, 0.35, 0], [0, 0.6, 0], 0.012, 4, 'ochre');
};

/** A lantern on a bracket, its back to the wall. */
const wallLantern: DrawModel = (shape) => {
  box(shape, [0, 0.1, 0.015], [0.12, 0.34, 0.03], 'iron', { without: ['back'] });
  box(shape, [0, 0.46, 0.14], [0.04, 0.04, 0.25], 'iron');
  const glass: readonly Point2[] = [
    [0, 0.08],
    [0.07, 0.1],
    [0.1, 0.32],
  ];
  lathe(shape, [0, 0, 0.24], glass, 6, 'room', { facets: true });
  const cap: readonly Point2[] = [
    [0.14, 0.32],
    [0.05, 0.42],
    [0, 0.46],
  ];
  lathe(shape, [0, 0, 0.24], cap, 6, 'iron', { facets: true });
};

export const FIXTURES: Readonly<Record<string, DrawModel>> = {
  'hanging-lamp': (shape) => hangingLamp(shape, 'green'),
  'hanging-lamp-red': (shape) => hangingLamp(shape, 'red'),
  'globe-lamp': globeLamp,
  'wall-lantern': wallLantern,
};
