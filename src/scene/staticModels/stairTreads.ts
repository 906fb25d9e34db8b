import type { ModelArea, ModelStairs } from '#content/stock/models.ts';
import type { FootprintRect } from './staticModel.ts';

const MAX_RISE_METRES = 0.2;
const THICKNESS_METRES = 0.3;
const RAILING_HEIGHT_METRES = 1;

/** The boxes of outside stairs: a floor for each tread, for the landing and for the roofs beside it, and railings. */
export function stairTreads({
  from,
  to,
  width,
  height,
  landing,
  roofs = [],
  railings = [],
}: ModelStairs): FootprintRect[] {
  const count = Math.ceil(height / MAX_RISE_METRES);
  const alongX = from[0] !== to[0];
  const treads = Array.from({ length: count }, (_, n): FootprintRect => {
    const ends = [n, n + 1].map((edge) =>
      alongX ? from[0] + ((to[0] - from[0]) * edge) / count : from[1] + ((to[1] - from[1]) * edge) / count,
    );
    const [low, high] = [Math.min(...ends), Math.max(...ends)];
    const middle = alongX ? from[1] : from[0];
    const [left, right] = [middle - width / 2, middle + width / 2];
    const top = ((n + 1) * height) / count;
    const ranges: FootprintRect['ranges'] = [[Math.max(0, top - THICKNESS_METRES), top]];
    return alongX
      ? { x0: low, x1: high, z0: left, z1: right, ranges, walkable: true }
      : { x0: left, x1: right, z0: low, z1: high, ranges, walkable: true };
  });
  const floors = [landing, ...roofs].map(
    (area): FootprintRect => ({ ...boxOver(area, height - THICKNESS_METRES, height), walkable: true }),
  );
  return [
    ...treads,
    ...floors,
    ...railings.map(
      (area): FootprintRect => ({
        ...boxOver(area, height, height + RAILING_HEIGHT_METRES),
        walkable: false,
      }),
    ),
  ];
}

const boxOver = ([x0, z0, x1, z1]: ModelArea, from: number, to: number): FootprintRect => ({
  x0,
  x1,
  z0,
  z1,
  ranges: [[from, to]],
});

/** Room that people need before the first tread. */
const APPROACH_METRES = 0.6;

/** What stands under the landing ends this far below it, where nobody on the last treads touches it. */
const BELOW_LANDING_METRES = 1;

/** Ground that belongs to the stairs, and the height up to which the model stays solid there. */
export interface StairArea extends Omit<FootprintRect, 'ranges'> {
  readonly top: number;
}

export function stairAreas({ from, to, width, height, landing }: ModelStairs): StairArea[] {
  const side = (axis: 0 | 1) => {
    const [a, b] = [from[axis], to[axis]];
    const start = a - Math.sign(b - a) * APPROACH_METRES;
    const across = a === b ? width / 2 : 0;
    return [Math.min(start, b) - across, Math.max(start, b) + across] as const;
  };
  const [[x0, x1], [z0, z1]] = [side(0), side(1)];
  return [
    { x0, x1, z0, z1, top: 0 },
    { x0: landing[0], z0: landing[1], x1: landing[2], z1: landing[3], top: height - BELOW_LANDING_METRES },
  ];
}
