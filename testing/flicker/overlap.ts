import { Triangle, Vector3 } from '#scene/three.ts';

/** Square metres. */
const LARGEST_PIECE = 0.01;
const SMALLEST_PIECE = 1e-5;

/** Small triangles that fill the part of `triangle` that lies over another one in its plane. */
export function overlapOf(triangle: Triangle, over: Triangle): Triangle[] {
  const normal = over.getNormal(new Vector3());
  let outline = [triangle.a, triangle.b, triangle.c];
  for (const [from, to] of [
    [over.a, over.b],
    [over.b, over.c],
    [over.c, over.a],
  ] as const)
    outline = clipped(outline, from, normal.clone().cross(to.clone().sub(from)));
  const [first, ...others] = outline;
  return others.slice(1).flatMap((corner, n) => smallPieces(new Triangle(first, others[n], corner)));
}

/** The part of a convex polygon that lies beyond a line through `from`. */
function clipped(outline: readonly Vector3[], from: Vector3, beyond: Vector3): Vector3[] {
  const depths = outline.map((point) => point.clone().sub(from).dot(beyond));
  return outline.flatMap((point, n) => {
    const next = (n + 1) % outline.length;
    const [here = 0, there = 0] = [depths[n], depths[next]];
    const kept = here >= 0 ? [point] : [];
    if (here >= 0 === there >= 0) return kept;
    return [...kept, point.clone().lerp(outline[next] ?? point, here / (here - there))];
  });
}

/** Halves a triangle across its longest side until its pieces are small. */
function smallPieces(triangle: Triangle): Triangle[] {
  const area = triangle.getArea();
  if (area < SMALLEST_PIECE) return [];
  if (area < LARGEST_PIECE) return [triangle];
  const { a, b, c } = triangle;
  const [longest] = [
    { from: a, to: b, top: c },
    { from: b, to: c, top: a },
    { from: c, to: a, top: b },
  ].toSorted((one, two) => two.from.distanceTo(two.to) - one.from.distanceTo(one.to));
  if (!longest) return [];
  const { from, to, top } = longest;
  const middle = from.clone().lerp(to, 0.5);
  return [...smallPieces(new Triangle(from, middle, top)), ...smallPieces(new Triangle(middle, to, top))];
}
