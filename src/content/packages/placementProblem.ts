import { isVector3Tuple, isWithin } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';

/** Says what is wrong with the `creator` data of an asset, if anything. */
export function placementProblem(creator: unknown): string | undefined {
  const { size, offset, footprint, slope } = fieldsOf(creator);
  const rules: readonly (readonly [holds: boolean, problem: string])[] = [
    [isRecord(creator), '"creator" must be an object'],
    [
      isVector3Tuple(size) && size.every((extent) => extent > 0),
      '"creator.size" must be [width, height, depth]',
    ],
    [isVector3Tuple(offset), '"creator.offset" must be [x, y, z]'],
    [
      Array.isArray(footprint) && footprint.every(isFootprint),
      '"creator.footprint" must be a list of { x0, x1, z0, z1, ranges: [[low, high]] }',
    ],
    [slope === undefined || isSlope(slope), '"creator.slope" must be whole triangles from −0.5 to 0.5'],
  ];
  return rules.find(([holds]) => !holds)?.[1];
}

/** Whole triangles inside the box. */
const isSlope = (corners: unknown): boolean =>
  Array.isArray(corners) &&
  corners.length > 0 &&
  corners.length % 9 === 0 &&
  corners.every((part) => isWithin(part, -0.501, 0.501));

const isFootprint = (rect: unknown): boolean =>
  isRecord(rect) &&
  [rect.x0, rect.x1, rect.z0, rect.z1].every(Number.isFinite) &&
  Array.isArray(rect.ranges) &&
  rect.ranges.every(
    (range: unknown) => Array.isArray(range) && range.length === 2 && range.every(Number.isFinite),
  );
