import { IcosahedronGeometry, Vector3 } from '#scene/three.ts';
import type { Point } from './shape.ts';

/** A ball of flat faces: 20, 80 or 180 of them for a detail of 0, 1 or 2. Corners lie on a unit ball. */
export function ballFaces(detail: number): readonly (readonly [Vector3, Vector3, Vector3])[] {
  const position = new IcosahedronGeometry(1, detail).getAttribute('position');
  const corner = (i: number) => new Vector3().fromBufferAttribute(position, i);
  return Array.from({ length: position.count / 3 }, (_, i) => [
    corner(i * 3),
    corner(i * 3 + 1),
    corner(i * 3 + 2),
  ]);
}

/** A lump of leaves, stone or earth. */
export interface Lump {
  readonly at: Point;
  readonly size: Point;
  readonly detail: number;
}

/**
 * The faces of lumps that grow into each other, without those inside. `wobble` moves each corner in or out by up
 * to that part of the radius; the same corner of a lump always moves alike.
 */
export function lumpFaces(
  lumps: readonly Lump[],
  wobble: number,
  random: () => number,
): { lump: Lump; corners: Point[] }[] {
  const faces: { lump: Lump; corners: Point[] }[] = [];
  for (const lump of lumps) {
    const moved = new Map<string, Point>();
    const place = (unit: Vector3): Point => {
      const key = unit
        .toArray()
        .map((n) => Math.round(n * 1000))
        .join();
      let point = moved.get(key);
      if (!point) {
        const out = 1 + (random() * 2 - 1) * wobble;
        point = [0, 1, 2].map(
          (axis) => (lump.at[axis] ?? 0) + unit.getComponent(axis) * (lump.size[axis] ?? 1) * out,
        ) as unknown as Point;
        moved.set(key, point);
      }
      return point;
    };
    for (const face of ballFaces(lump.detail)) {
      const corners = face.map(place);
      const hidden = lumps.some(
        (other) => other !== lump && corners.every((corner) => inside(corner, other)),
      );
      if (!hidden) faces.push({ lump, corners });
    }
  }
  return faces;
}

const inside = (point: Point, { at, size }: Lump): boolean =>
  Math.hypot(...point.map((value, axis) => (value - (at[axis] ?? 0)) / (size[axis] ?? 1))) < 0.96;
