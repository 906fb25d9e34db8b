import { ShapeUtils, Vector2 } from '#scene/three.ts';

export type Point2 = readonly [a: number, b: number];

/** Positive when the outline runs counter-clockwise. */
function signedArea(outline: readonly Point2[]): number {
  let sum = 0;
  outline.forEach(([a, b], i) => {
    const [c, d] = outline[(i + 1) % outline.length] ?? [0, 0];
    sum += a * d - c * b;
  });
  return sum / 2;
}

export const counterClockwise = (outline: readonly Point2[]): readonly Point2[] =>
  signedArea(outline) < 0 ? outline.toReversed() : outline;

/** Offsets every edge of a counter-clockwise outline inwards. */
export function inset(outline: readonly Point2[], by: number): readonly Point2[] {
  return outline.map((point, i) => {
    const before = outline.at(i - 1) ?? point;
    const after = outline[(i + 1) % outline.length] ?? point;
    const [ax, ay] = unit(before, point);
    const [bx, by_] = unit(point, after);
    // Mitre join: the corner moves along the sum of the two inward normals.
    const stretch = by / Math.max(0.2, 1 + ax * bx + ay * by_);
    return [point[0] + (-ay - by_) * stretch, point[1] + (ax + bx) * stretch];
  });
}

function unit([ax, ay]: Point2, [bx, by]: Point2): Point2 {
  const length = Math.hypot(bx - ax, by - ay) || 1;
  return [(bx - ax) / length, (by - ay) / length];
}

/**
 * Triangulates an outline with holes. The triangles are counter-clockwise and index the outline's points followed by
 * the holes'.
 */
export function triangulate(
  outline: readonly Point2[],
  holes: readonly (readonly Point2[])[] = [],
): { points: readonly Point2[]; order: [number, number, number][] } {
  const points = [outline, ...holes].flat();
  const vectors = (ring: readonly Point2[]) => ring.map(([a, b]) => new Vector2(a, b));
  const order = ShapeUtils.triangulateShape(vectors(outline), holes.map(vectors)).map(
    ([i = 0, j = 0, k = 0]): [number, number, number] => {
      const corners = [i, j, k].map((n) => points[n] ?? ([0, 0] as const));
      return signedArea(corners) < 0 ? [i, k, j] : [i, j, k];
    },
  );
  return { points, order };
}

export const rectangle = (a0: number, b0: number, a1: number, b1: number): readonly Point2[] => [
  [a0, b0],
  [a1, b0],
  [a1, b1],
  [a0, b1],
];

/** A chamfered rectangle centred on the origin. */
export const cutRectangle = (width: number, depth: number, cut: number): readonly Point2[] => {
  const [a, b] = [width / 2, depth / 2];
  return [
    [-a + cut, -b],
    [a - cut, -b],
    [a, -b + cut],
    [a, b - cut],
    [a - cut, b],
    [-a + cut, b],
    [-a, b - cut],
    [-a, -b + cut],
  ];
};

export const circle = (radius: number, sides: number, turn = 0): readonly Point2[] =>
  Array.from({ length: sides }, (_, i) => {
    const angle = ((i + turn) * 2 * Math.PI) / sides;
    return [Math.cos(angle) * radius, Math.sin(angle) * radius];
  });
