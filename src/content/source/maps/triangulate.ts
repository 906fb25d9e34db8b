import { V, type Vector3Tuple } from '#core/vector.ts';

/** Compilers add their neighbours' corners to the edges of faces, up to a quarter inch off the straight line. */
const MIN_HEIGHT_METRES = 0.0065;

/**
 * Cuts a convex polygon into triangles of the opposite winding. A triangle without area has no normal and would be drawn as
 * a bright speck, so corners along a straight edge are joined to corners off it.
 */
export function triangulate(polygon: readonly Vector3Tuple[]): [number, number, number][] {
  const points = polygon.map((point) => new V(...point));
  const rest = [...polygon.keys()];
  const triangles: [number, number, number][] = [];
  const earAt = (at: number): [number, number, number] => [
    rest.at(at - 1) as number,
    rest[(at + 1) % rest.length] as number,
    rest[at] as number,
  ];
  const costAt = (at: number): number => {
    const [a, b, c] = earAt(at).map((index) => points[index] as V) as [V, V, V];
    const doubleArea = new V().subVectors(b, a).cross(new V().subVectors(c, a)).length();
    const longest = Math.max(a.distanceTo(b), b.distanceTo(c), c.distanceTo(a));
    return doubleArea < longest * MIN_HEIGHT_METRES ? Number.POSITIVE_INFINITY : doubleArea;
  };
  const costs = rest.map((_, at) => costAt(at));
  while (rest.length > 3) {
    // The smallest ear never leaves a rest without area.
    let at = 1;
    for (let other = 0; other < rest.length; other++) {
      if ((costs[other] as number) < (costs[at] as number)) at = other;
    }
    triangles.push(earAt(at));
    rest.splice(at, 1);
    costs.splice(at, 1);
    for (const neighbour of [(at || rest.length) - 1, at % rest.length]) costs[neighbour] = costAt(neighbour);
  }
  triangles.push(earAt(1));
  return triangles;
}
