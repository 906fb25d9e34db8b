// Finds faces that flicker: where two of different colours lie in one plane, rounding decides which of them is drawn.
import { IcosahedronGeometry, type Object3D, Plane, Triangle, Vector3 } from '#scene/three.ts';
import { TriangleTree } from '#scene/triangles/triangleTree.ts';
import { overlapOf } from './overlap.ts';
import { type PaintedFace, paintedFaces } from './paintedFaces.ts';

/** Faces closer than this count as being in one plane. In metres, and so are all lengths here. */
const SAME_PLANE = 0.0005;
/** The cosine of the angle up to which they face the same way. */
const SAME_DIRECTION = 0.9999;
/** Colours that differ by less look alike. */
const SAME_COLOR = 0.05;
/** Less than this is overlooked, in square metres. */
const LEAST_AREA = 0.02;

/** Says where most of a scene's visible surface flickers; empty if hardly any does. */
export function flickeringFaces(scene: Object3D): string[] {
  const faces = paintedFaces(scene);
  const tree = new TriangleTree(
    Float32Array.from(faces.flatMap(({ corners: { a, b, c } }) => [...a, ...b, ...c])),
  );
  const planes = faces.map(({ corners }) => corners.getPlane(new Plane()));
  const isVisible = (point: Vector3, normal: Vector3): boolean => {
    const { x, y, z } = point.clone().addScaledVector(normal, 2 * SAME_PLANE);
    return VIEWS.some((to) => to.dot(normal) > 0.1 && !tree.ray(x, y, z, to.x, to.y, to.z, Infinity));
  };

  const spots: { area: number; at: Vector3 }[] = [];
  const near: number[] = [];
  faces.forEach((face, number) => {
    const plane = planes[number];
    const { a, b, c } = face.corners;
    const low = a.clone().min(b).min(c).subScalar(SAME_PLANE);
    const high = a.clone().max(b).max(c).addScalar(SAME_PLANE);
    const count = tree.within(low.x, low.y, low.z, high.x, high.y, high.z, near);
    for (let n = 0; n < count; n++) {
      const second = tree.source[near[n] ?? 0] ?? 0;
      const other = faces[second];
      if (!plane || !other || second <= number) continue;
      if ((planes[second]?.normal.dot(plane.normal) ?? 0) < SAME_DIRECTION) continue;
      const pieces = overlapOf(other.corners, face.corners).filter((piece) => {
        const middle = piece.getMidpoint(new Vector3());
        return (
          Math.abs(plane.distanceToPoint(middle)) < SAME_PLANE &&
          colorAt(face, middle).distanceTo(colorAt(other, middle)) > SAME_COLOR &&
          isVisible(middle, plane.normal)
        );
      });
      const area = pieces.reduce((sum, piece) => sum + piece.getArea(), 0);
      if (pieces[0]) spots.push({ area, at: pieces[0].getMidpoint(new Vector3()) });
    }
  });
  if (spots.reduce((sum, { area }) => sum + area, 0) < LEAST_AREA) return [];
  spots.sort((a, b) => b.area - a.area);
  return spots.slice(0, 5).map(({ area, at }) => {
    const place = at.toArray().map((value) => value.toFixed(2));
    return `${area.toFixed(3)} m² at ${place.join(', ')}`;
  });
}

/** Directions from which a face may be seen. */
const VIEWS = viewsAround();

function viewsAround(): Vector3[] {
  const position = new IcosahedronGeometry(1, 1).getAttribute('position');
  return Array.from({ length: position.count / 3 }, (_, n) =>
    new Triangle()
      .setFromAttributeAndIndices(position, n * 3, n * 3 + 1, n * 3 + 2)
      .getMidpoint(new Vector3()),
  );
}

function colorAt({ corners, colors }: PaintedFace, point: Vector3): Vector3 {
  const color = new Vector3();
  Triangle.getInterpolation(point, corners.a, corners.b, corners.c, colors.a, colors.b, colors.c, color);
  return color;
}
