import type { Vector3Tuple } from '#core/vector.ts';
import { IcosahedronGeometry, Vector3 } from '#scene/three.ts';

/** The triangles of a unit icosphere: 20, 80 or 180 for a detail of 0, 1 or 2. */
function icosphereFaces(detail: number): readonly (readonly [Vector3, Vector3, Vector3])[] {
  const position = new IcosahedronGeometry(1, detail).getAttribute('position');
  const corner = (i: number) => new Vector3().fromBufferAttribute(position, i);
  return Array.from({ length: position.count / 3 }, (_, i) => [
    corner(i * 3),
    corner(i * 3 + 1),
    corner(i * 3 + 2),
  ]);
}

/** An ellipsoid of foliage, rock or earth. */
export interface Blob3D {
  readonly at: Vector3Tuple;
  readonly size: Vector3Tuple;
  readonly detail: number;
}

/**
 * The faces of overlapping blobs, without those hidden inside another. `wobble` displaces each vertex radially by up to
 * that fraction of the radius; shared vertices move together.
 */
export function blobFaces(
  blobs: readonly Blob3D[],
  wobble: number,
  random: () => number,
): { blob: Blob3D; corners: Vector3Tuple[] }[] {
  const faces: { blob: Blob3D; corners: Vector3Tuple[] }[] = [];
  for (const blob of blobs) {
    const moved = new Map<string, Vector3Tuple>();
    const displace = (unit: Vector3): Vector3Tuple => {
      const key = unit
        .toArray()
        .map((n) => Math.round(n * 1000))
        .join();
      let point = moved.get(key);
      if (!point) {
        const out = 1 + (random() * 2 - 1) * wobble;
        point = [0, 1, 2].map(
          (axis) => (blob.at[axis] ?? 0) + unit.getComponent(axis) * (blob.size[axis] ?? 1) * out,
        ) as unknown as Vector3Tuple;
        moved.set(key, point);
      }
      return point;
    };
    for (const face of icosphereFaces(blob.detail)) {
      const corners = face.map(displace);
      const hidden = blobs.some(
        (other) => other !== blob && corners.every((corner) => inside(corner, other)),
      );
      if (!hidden) faces.push({ blob, corners });
    }
  }
  return faces;
}

const inside = (point: Vector3Tuple, { at, size }: Blob3D): boolean =>
  Math.hypot(...point.map((value, axis) => (value - (at[axis] ?? 0)) / (size[axis] ?? 1))) < 0.96;
